// The asset center's lists, and how its filters become a request.
import type { Day } from '../../api/common'
import type { AssetFilter, AssetListName } from '../../api/knowledge/assets'
import type { AssetKind, KnowledgeScopeType } from '../../api/knowledge/knowledge'
import type { Tone } from '../tone'
import { keyOfCode } from '../values'

export const SCOPE_TYPE_LISTS: readonly AssetListName[] = ['knowledge', 'decisions', 'sops']
export const DATED_ASSET_LISTS: readonly AssetListName[] = [...SCOPE_TYPE_LISTS, 'task-history', 'deliverables']
export const ASSET_LISTS: readonly AssetListName[] = [...DATED_ASSET_LISTS, 'skills']
export const KNOWLEDGE_LABELS: readonly AssetKind[] = ['knowledge', 'decision', 'sop']
export const ASSET_KIND_TONES: Record<AssetKind, Tone> = { knowledge: 'blue', decision: 'purple', sop: 'cyan' }
const PAGE_SIZE = 30

const ASSET_ERRORS = [
  'asset_not_found',
  'asset_admin_only',
  'asset_label_forbidden',
  'invalid_asset_kind',
  'knowledge_disabled',
  'asset_filter_forbidden',
  'invalid_cursor',
  'invalid_time',
  'invalid_scope',
] as const

export const assetErrorKey = (code: unknown) => keyOfCode('as.err.', ASSET_ERRORS, code)

/** As the filter bar holds them: an empty text is "all". */
export interface AssetFilters {
  q: string
  projectId: string
  departmentId: string
  scopeType: KnowledgeScopeType | ''
  fromDay: Day
  toDay: Day
  includeCancelled: boolean
}

export const EMPTY_ASSET_FILTERS: AssetFilters = {
  q: '',
  projectId: '',
  departmentId: '',
  scopeType: '',
  fromDay: '',
  toDay: '',
  includeCancelled: false,
}

export const availableAssetLists = (
  info: { lists: readonly { list: string; available: boolean }[] } | null | undefined,
) => ASSET_LISTS.filter((name) => info?.lists.some(({ list, available }) => list === name && available))

export const pickAssetList = (requested: string | null | undefined, available: readonly AssetListName[]) =>
  available.find((name) => name === requested) ?? available[0] ?? null

/** The local midnight that starts the day, or the one `offset` days later. */
export function dayStartIso(day: Day, offset = 0): string | null {
  const midnight = new Date(`${day}T00:00:00`)
  // The 31st of February parses, as a day in March.
  if (!/^\d{4}-\d\d-\d\d$/.test(day) || midnight.getDate() !== Number(day.slice(8))) return null
  midnight.setDate(midnight.getDate() + offset)
  return midnight.toISOString()
}

/** Only the filters that this list knows; both chosen days are included. */
export function buildAssetQuery(list: AssetListName, filters: AssetFilters, cursor?: string | null): AssetFilter {
  const isDated = DATED_ASSET_LISTS.includes(list)
  return {
    limit: PAGE_SIZE,
    cursor: cursor || undefined,
    q: filters.q.trim() || undefined,
    projectId: filters.projectId || undefined,
    departmentId: filters.departmentId || undefined,
    scopeType: (SCOPE_TYPE_LISTS.includes(list) && filters.scopeType) || undefined,
    from: (isDated && dayStartIso(filters.fromDay)) || undefined,
    to: (isDated && dayStartIso(filters.toDay, 1)) || undefined,
    includeCancelled: (list === 'task-history' && filters.includeCancelled) || undefined,
    include: list === 'deliverables' ? 'files' : undefined,
  }
}

/** Changes exactly when the request would. */
export const assetQueryKey = (list: AssetListName, filters: AssetFilters) =>
  `assets:${list}:${JSON.stringify(buildAssetQuery(list, filters))}`

export const visibleProjectsForFilter = <Option extends { id: string; archived: boolean }>(
  options: readonly Option[],
  selectedId: string,
) => options.filter(({ id, archived }) => !archived || id === selectedId)

/** A selection stands until the options are known to lack it. */
export const validFilterId = (selectedId: string, options: readonly { id: string }[] | null | undefined) =>
  !options || options.some(({ id }) => id === selectedId) ? selectedId : ''
