// The console's addresses. Parsing a formed address gives the same route back.
import type { Tier } from '@/core/api/platform/accounts'
import { isOneOf, lookUp, oneOf } from '@/core/rules/values'

export const CompanyTabs = [
  'overview',
  'employees',
  'computers',
  'members',
  'connections',
  'routines',
  'billing',
  'flags',
  'log',
  'tests',
] as const
/** On these, an object can be open over the tab. */
const CompanyObjectTabs = ['employees', 'computers', 'connections'] as const
export const ComponentTabs = ['versions', 'compat', 'computers'] as const
export const BlueprintTabKeys = ['detail', 'compare', 'quality', 'grants', 'employees'] as const
const AUDIT_FILTER_KEYS = ['kind', 'actor', 'objectId', 'from', 'until', 'before'] as const
export const TIERS = ['free', 'pro', 'max'] as const satisfies Tier[]

const LISTS = ['companies', 'employees', 'computers', 'connections'] as const
const PLAIN_PAGES = [
  'programs',
  'components',
  'voices',
  'observability',
  'requirements',
  'skill-packs',
  'remote-mcp',
] as const

export type CompanyTab = (typeof CompanyTabs)[number]
export type AuditFilters = Partial<Record<(typeof AUDIT_FILTER_KEYS)[number], string>>
export type ConsolePage =
  | (typeof LISTS | typeof PLAIN_PAGES)[number]
  | 'overview'
  | 'users'
  | 'blueprints'
  | 'company'
  | 'component'
  | 'audit'
  | 'decomposition'

export interface ConsoleRoute extends AuditFilters {
  page: ConsolePage
  id?: string
  tab?: string
  search?: string
  filter?: string
  pageNumber?: number
  tier?: Tier
  companyId?: string
  version?: number
  fromVersion?: number
  batchId?: string
}

export const companyRoute = (id: string, tab: CompanyTab = 'overview', objectId?: string): ConsoleRoute => ({
  page: 'company',
  id,
  tab,
  objectId,
})

const SECTIONS: Record<string, ConsolePage> = {
  company: 'companies',
  component: 'components',
  decomposition: 'requirements',
}
export const navSectionOf = ({ page }: ConsoleRoute) => lookUp(SECTIONS, page) ?? page

export const consoleBasePrefix = (address: string) => (/^\/admin(?:[/?#]|$)/.test(address) ? '/admin' : '')

function decoded(segment: string): string {
  try {
    return decodeURIComponent(segment)
  } catch {
    return segment
  }
}

const positive = (text = '') =>
  /^[1-9]\d*$/.test(text) && Number.isSafeInteger(Number(text)) ? Number(text) : undefined
const afterFirst = (pageNumber = 1) => (pageNumber > 1 ? pageNumber : undefined)

export function parseConsoleRoute(address: string): ConsoleRoute {
  const [, path = '', queryText = ''] = /^([^?#]*)\??([^#]*)/.exec(address) ?? []
  const [first, id, third, object] = path.slice(consoleBasePrefix(path).length).split('/').filter(Boolean)
  const query = new URLSearchParams(queryText)
  const text = (key: string) => query.get(key) || undefined
  const list = { search: text('q'), filter: text('filter'), pageNumber: afterFirst(positive(text('page'))) }
  const auditFilters = Object.fromEntries(AUDIT_FILTER_KEYS.map((key) => [key, text(key)]))

  if (first === 'companies' && id) {
    const tab = oneOf(CompanyTabs, third, 'overview')
    const objectId = object && isOneOf(CompanyObjectTabs, tab) ? decoded(object) : undefined
    return { ...companyRoute(decoded(id), tab, objectId), ...list, ...(tab === 'log' && auditFilters) }
  }
  if (isOneOf(LISTS, first)) return { page: first, ...list }
  if (first === 'users') return { page: first, ...list, tier: oneOf(TIERS, text('tier'), undefined) }
  if (first === 'blueprints') {
    if (!id) return { page: first, ...list }
    const tab = oneOf(BlueprintTabKeys, text('tab'), undefined)
    const fromVersion = tab === 'compare' ? positive(text('from')) : undefined
    const batchId = tab === 'employees' ? text('batch') : undefined
    return { page: first, ...list, id: decoded(id), version: positive(text('version')), tab, fromVersion, batchId }
  }
  if (first === 'components' && id && /^[a-z][a-z0-9-]{0,63}$/.test(id))
    return { page: 'component', id, tab: oneOf(ComponentTabs, third, 'versions'), ...list }
  if (first === 'audit') return { page: first, ...auditFilters, companyId: text('companyId') }
  if (isOneOf(PLAIN_PAGES, first)) return { page: first }
  if (first === 'decompositions' && id && /^[\w.:-]{1,128}$/.test(id)) return { page: 'decomposition', id }
  return { page: 'overview' }
}

function segmentsOf({ page, id = '', tab, objectId }: ConsoleRoute): (string | false | undefined)[] {
  switch (page) {
    case 'overview':
      return []
    case 'company':
      return [
        'companies',
        encodeURIComponent(id),
        tab !== 'overview' && tab,
        isOneOf(CompanyObjectTabs, tab) && encodeURIComponent(objectId ?? ''),
      ]
    case 'component':
      return ['components', id, tab !== 'versions' && tab]
    case 'blueprints':
      return [page, encodeURIComponent(id)]
    case 'decomposition':
      return ['decompositions', id]
    default:
      return [page]
  }
}

export function formatConsoleRoute(route: ConsoleRoute, prefix: string): string {
  const { page, id, tab } = route
  const isLog = page === 'audit' || (page === 'company' && tab === 'log')
  const fields = {
    q: route.search,
    filter: route.filter,
    page: afterFirst(route.pageNumber),
    tier: page === 'users' && route.tier,
    ...(isLog && Object.fromEntries(AUDIT_FILTER_KEYS.map((key) => [key, route[key]]))),
    companyId: page === 'audit' && route.companyId,
    ...(page === 'blueprints' &&
      id && {
        version: route.version,
        tab,
        from: tab === 'compare' && route.fromVersion,
        batch: tab === 'employees' && route.batchId,
      }),
  }
  const query = String(
    new URLSearchParams(Object.entries(fields).flatMap(([key, value]) => (value ? [[key, String(value)]] : []))),
  )
  const path = [prefix, ...segmentsOf(route).filter(Boolean)].join('/') || '/'
  return query ? `${path}?${query}` : path
}
