import type { Named } from '@/core/api/common'
import type { CompanyList } from '@/core/api/platform/companies'
import type { ComputerDirectoryRow, EmployeeDirectoryRow, OfNamedCompany } from '@/core/api/platform/fleet'
import type { BlueprintVersion } from '@/core/api/platform/templates'
import { type ConsoleRoute, companyRoute } from '../routing/route'
import { ConsoleNavTable } from './nav-table'

export const PALETTE_GROUP_LIMIT = 6
export const PAGE_GROUP = '页面'

export interface PaletteResult {
  group: string
  key: string
  label: string
  hint: string
  route: ConsoleRoute
}

interface PaletteSources {
  companies: CompanyList['companies']
  employees: EmployeeDirectoryRow[]
  computers: ComputerDirectoryRow[]
  connections: (Named & OfNamedCompany)[]
  blueprints: BlueprintVersion[]
}

type Texts = (string | undefined)[]

/** -1 for the whole text, 0 for its beginning, 1 for anywhere in it. */
function matchRank(needle: string, texts: Texts): number | null {
  const lowered = texts.flatMap((text) => text?.toLowerCase() || [])
  if (lowered.includes(needle)) return -1
  if (lowered.some((text) => text.startsWith(needle))) return 0
  return lowered.some((text) => text.includes(needle)) ? 1 : null
}

function rankPaletteGroup(
  group: string,
  needle: string,
  items: (Omit<PaletteResult, 'group'> & { texts: Texts })[],
): PaletteResult[] {
  return items
    .flatMap(({ texts, ...result }) => {
      const rank = matchRank(needle, [result.label, ...texts])
      return rank === null ? [] : [{ rank, result }]
    })
    .sort((a, b) => a.rank - b.rank)
    .slice(0, PALETTE_GROUP_LIMIT)
    .map(({ result }) => ({ group, ...result }))
}

function newestOfEach(versions: BlueprintVersion[]): BlueprintVersion[] {
  const newest = new Map<string, BlueprintVersion>()
  for (const each of versions) if (each.version > (newest.get(each.id)?.version ?? 0)) newest.set(each.id, each)
  return [...newest.values()]
}

export function searchPaletteResults(query: string, sources: PaletteSources): PaletteResult[] {
  const needle = query.trim().toLowerCase()
  const pages = ConsoleNavTable.filter(({ label, keywords }) => matchRank(needle, [label, keywords]) !== null).map(
    ({ label, route }) => ({ group: PAGE_GROUP, key: `page:${label}`, label, hint: '打开页面', route }),
  )
  if (!needle) return pages

  const inCompany = (
    prefix: string,
    tab: 'employees' | 'computers' | 'connections',
    row: Named & OfNamedCompany,
    more?: string,
  ) => ({
    key: `${prefix}:${row.id}`,
    label: row.name,
    hint: more ? `${row.companyName} · ${more}` : row.companyName,
    route: companyRoute(row.companyId, tab, row.id),
    texts: [row.id],
  })
  const groups = {
    企业: sources.companies.map(({ id, name, slug }) => ({
      key: `co:${id}`,
      label: name,
      hint: slug,
      route: companyRoute(id),
      texts: [slug, id],
    })),
    数字员工: sources.employees
      .filter((row) => !row.departedAt)
      .map((row) => inCompany('ag', 'employees', row, row.blueprintName)),
    电脑: sources.computers
      .filter((row) => !row.revokedAt)
      .map((row) => inCompany('pc', 'computers', row, row.status === 'offline' ? '离线' : '在线')),
    企业连接: sources.connections.map((row) => inCompany('cn', 'connections', row)),
    模板: newestOfEach(sources.blueprints).map(({ id, version, name, roleTemplate }) => ({
      key: `bp:${id}`,
      label: name,
      hint: id,
      route: { page: 'blueprints' as const, id, version, tab: 'detail' },
      texts: [roleTemplate, id],
    })),
  }
  return [...Object.entries(groups).flatMap(([group, items]) => rankPaletteGroup(group, needle, items)), ...pages]
}
