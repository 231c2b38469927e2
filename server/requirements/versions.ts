// A requirement's content changes only by a new version, and what that version changed is worked out here.
import type { Iso } from '@/core/api/common'
import type {
  RequirementChange,
  RequirementContent,
  RequirementFields,
  RequirementItem,
  SourceRef,
} from '@/core/api/live/requirements'
import { dotted } from '@/core/rules/lists'
import { DEFAULT_PACK_ID } from '@/core/rules/live/notes'
import { blockFields, placedItems, requirementItemText } from '@/core/rules/live/requirements'
import type { App } from '../app'
import { newId, pairId } from '../ids'
import { now } from '../time'
import type { RequirementRecord, RequirementVersionRecord } from './records'
import { scriptOf } from './scripts'

export const blankContent = (): RequirementContent => ({
  flow: [],
  rules: [],
  exceptions: [],
  open: [],
  acceptance: [],
})

export const versionOf = ({ db }: App, { id }: { id: string }, version: number) =>
  db.requirementVersions.get(pairId(id, String(version)))

/** A copy, which the caller may change and hand to `writeVersion`. */
export const contentOf = (app: App, requirement: RequirementRecord): RequirementContent =>
  structuredClone(versionOf(app, requirement, requirement.currentVersion)?.content) ?? blankContent()

type Draft = Pick<RequirementRecord, 'companyId' | 'title' | 'ownerId'> & Partial<RequirementRecord>

export const createRequirement = ({ db }: App, draft: Draft): RequirementRecord =>
  db.requirements.put({
    id: newId('req-'),
    packId: DEFAULT_PACK_ID,
    participantIds: [draft.ownerId],
    currentVersion: 0,
    confirmedVersion: null,
    deliveries: [],
    updatedAt: now(),
    archived: false,
    ...draft,
  })

export const sameFields = (block: string, one: RequirementFields, other: RequirementFields) =>
  JSON.stringify(blockFields(block, one)) === JSON.stringify(blockFields(block, other))

export function addItem(content: RequirementContent, block: string, item: Omit<RequirementItem, 'id'>): void {
  content[block] = [...(content[block] ?? []), { ...item, id: newId('it-') }]
}

export function removeItems(
  content: RequirementContent,
  goes: (item: RequirementItem, block: string) => boolean,
): void {
  for (const [block, items] of Object.entries(content)) content[block] = items.filter((item) => !goes(item, block))
}

export interface Statement {
  block: string
  fields: RequirementFields
  source: SourceRef
  /** Who stands for it. */
  by: string
}

/** A repeated statement adds its source; another answer to the same exception is a dispute. Materials confirm nothing. */
export function takeStatement(content: RequirementContent, { block, fields, source, by }: Statement) {
  const [items, line] = [content[block] ?? [], requirementItemText(block, fields)]
  const confirmed = source.kind !== 'material'
  const same = items.find((item) => requirementItemText(block, item) === line)
  if (same) {
    Object.assign(same, { sources: [...same.sources, source], confirmed: same.confirmed || confirmed })
    return 'duplicates'
  }
  const rival = block === 'exceptions' && items.find(({ when }) => when === fields.when)
  if (rival && confirmed) {
    const others = rival.alternatives?.filter((each) => each.by !== by) ?? []
    rival.alternatives = [...others, { fields, by, at: source.at, sources: [source] }]
  } else addItem(content, block, { ...fields, sources: [source], confirmed })
  return rival ? 'conflicts' : 'added'
}

function changesBetween(earlier: RequirementContent, later: RequirementContent) {
  const [before, after] = [placedItems(earlier), placedItems(later)]
  const kept = (test: (old: RequirementItem, item: RequirementItem, block: string) => unknown) =>
    [...after.values()].flatMap(({ item, block }) => {
      const old = before.get(item.id)?.item
      return old && test(old, item, block) ? item.id : []
    })
  const resolved = kept((old, item) => old.alternatives && !item.alternatives)
  return {
    added: [...after.keys()].filter((id) => !before.has(id)),
    changed: kept((old, item, block) => !sameFields(block, old, item) && !resolved.includes(item.id)),
    removed: [...before.keys()].filter((id) => !after.has(id)),
    confirmed: kept((old, item) => !old.confirmed && item.confirmed),
    disputed: kept(
      (old, item) => item.alternatives && JSON.stringify(item.alternatives) !== JSON.stringify(old.alternatives),
    ),
    resolved,
  }
}

export interface Origin extends Partial<Pick<RequirementChange, 'resolutions' | 'split' | 'merge'>> {
  by: string
  kind?: RequirementVersionRecord['originKind']
  ref?: string
  at?: Iso
  /** Follows the counts in the summary. */
  remark?: string
}

/** Nothing where the content is as it was, unless it was split or merged. */
export function writeVersion(
  app: App,
  requirement: RequirementRecord,
  content: RequirementContent,
  { by, kind = 'manual', ref, at = now(), remark, resolutions = [], split = null, merge = null }: Origin,
): RequirementVersionRecord | null {
  const earlier = contentOf(app, requirement)
  if (!split && !merge && JSON.stringify(earlier) === JSON.stringify(content)) return null
  const lists = changesBetween(earlier, content)
  const { changes, separator, unchanged } = scriptOf(app, requirement)
  const counts = (Object.keys(changes) as (keyof typeof changes)[])
    .filter((name) => lists[name].length > 0)
    .map((name) => changes[name].replace('{n}', String(lists[name].length)))
  const summary = dotted(counts.join(separator), remark) || unchanged
  const version = requirement.currentVersion + 1
  app.db.requirements.update(requirement, { currentVersion: version, updatedAt: at })
  return app.db.requirementVersions.put({
    id: pairId(requirement.id, String(version)),
    companyId: requirement.companyId,
    requirementId: requirement.id,
    version,
    content,
    change: { ...lists, summary, resolutions, split, merge },
    originKind: kind,
    originRef: ref ?? null,
    createdBy: by,
    createdAt: at,
  })
}
