import type {
  BasisRequirement,
  BasisUpdate,
  Decomposition,
  DecompositionRole,
  ItemLine,
} from '@/core/api/platform/requirements'
import { itemsOf, refOf, requirementItemKey, sameItem } from '@/core/rules/platform/decompositions'
import type { App } from '../app'
import { newId } from '../ids'
import { deliveredContent } from '../requirements/deliveries'
import { blueprintOf } from '../templates/blueprints'
import { now } from '../time'
import { deliveredRequirement } from './delivered'
import type { DecompositionRecord, RoleRecord } from './records'

function updateBetween(earlier: ItemLine[], later: ItemLine[]): BasisUpdate {
  const missingIn = (others: ItemLine[]) => (item: ItemLine) => !others.some(({ id }) => id === item.id)
  const changed = later.flatMap((after) => {
    const before = earlier.find(({ id }) => id === after.id)
    return before && before.line !== after.line ? { before, after } : []
  })
  const [added, removed] = [later.filter(missingIn(earlier)), earlier.filter(missingIn(later))]
  const counts = Object.entries({ 改了: changed, 新增: added, 去掉: removed }).flatMap(([verb, { length }]) =>
    length ? `${verb} ${length} 条` : [],
  )
  return { summary: counts.join('，') || '已确认的条目没有变化', changed, added, removed }
}

export const basisOf = (app: App, { companyId, basis }: DecompositionRecord): BasisRequirement[] =>
  basis.map(({ requirementId: id, version }) => {
    const { requirement, delivery } = deliveredRequirement(app, companyId, id)
    const content = { blocks: deliveredContent(app, requirement, version)?.blocks ?? {} }
    const latest = itemsOf(deliveredContent(app, requirement))
    return {
      id,
      title: requirement.title,
      archived: requirement.archived,
      basisVersion: version,
      deliveredVersion: delivery.version,
      content,
      update: version === delivery.version ? undefined : updateBetween(itemsOf(content), latest),
    }
  })

/** The text of each item of the basis, by its key. */
export const linesOf = (basis: BasisRequirement[]) =>
  new Map(
    basis.flatMap(({ id: requirementId, content }) =>
      itemsOf(content).map(({ id, line }) => [requirementItemKey({ requirementId, itemId: id }), line] as const),
    ),
  )

export function toDecomposition(app: App, record: DecompositionRecord): Decomposition {
  const { basis: _basis, roles, versions, ...header } = record
  const requirements = basisOf(app, record)
  const lines = linesOf(requirements)
  const changed = requirements.flatMap(
    ({ id, update }) => update?.changed.map(({ after }) => ({ requirementId: id, itemId: after.id })) ?? [],
  )

  function toRole({ marks, blueprint, ...role }: RoleRecord): DecompositionRole {
    const linked = blueprint && blueprintOf(app, blueprint)
    return {
      ...role,
      blueprint: linked ? { ...blueprint, name: linked.name, status: linked.status } : null,
      items: role.items.map((item) => {
        const mark = marks.find(sameItem(item))?.coverage
        const state = mark?.markedLine === lines.get(requirementItemKey(item)) ? undefined : 'review'
        return { ...item, changedSince: changed.some(sameItem(item)), coverage: mark && { ...mark, state } }
      }),
      goneMarks: marks.filter((mark) => !lines.has(requirementItemKey(mark))),
    }
  }

  return {
    decomposition: { ...header, finalVersion: versions.at(-1)?.version },
    roles: roles.map(toRole),
    requirements,
    versions: versions.toReversed().map(({ version, createdAt }) => ({ version, createdAt })),
  }
}

/** Any change makes a final decomposition a draft again. */
export const revise = ({ db }: App, record: DecompositionRecord, changes: Partial<DecompositionRecord>) =>
  db.decompositions.put({ ...record, status: 'draft', revision: newId('rev-'), updatedAt: now(), ...changes })

export function createDecomposition(app: App, companyId: string, title: string, requirementIds: string[]) {
  const basis = [...new Set(requirementIds)].map((requirementId) => ({
    requirementId,
    version: deliveredRequirement(app, companyId, requirementId).delivery.version,
  }))
  const fresh = { id: newId('dec-'), revision: newId('rev-'), updatedAt: now(), status: 'draft' } as const
  return app.db.decompositions.put({ ...fresh, companyId, title, basis, roles: [], versions: [] })
}

/** The local server has no model. Its draft is one role for each requirement, which leaves open questions to people. */
export const draftRoles = (app: App, record: DecompositionRecord): RoleRecord[] =>
  basisOf(app, record).map(({ id: requirementId, title, content }) => ({
    id: newId('role-'),
    name: `${title.slice(0, 30)}专员`,
    duties: (content.blocks.flow ?? []).map(({ line }) => line).join('；'),
    rationale: '这些条目出自同一份需求，由一个岗位从头做到尾。',
    origin: 'model',
    items: itemsOf(content).flatMap(({ id, block }) => (block === 'open' ? [] : { requirementId, itemId: id })),
    blueprint: null,
    marks: [],
  }))

/** Adds a requirement to the basis, or moves it to its latest delivered version. */
export function takeIn(app: App, record: DecompositionRecord, requirementId: string) {
  const entry = { requirementId, version: deliveredRequirement(app, record.companyId, requirementId).delivery.version }
  const place = record.basis.findIndex((each) => each.requirementId === requirementId)
  const basis = place < 0 ? [...record.basis, entry] : record.basis.with(place, entry)
  const lines = linesOf(basisOf(app, { ...record, basis }))
  const assigned = record.roles.flatMap(({ items }) => items.map(requirementItemKey))
  const roles = record.roles.map((role) => ({
    ...role,
    items: role.items.filter((item) => lines.has(requirementItemKey(item))),
  }))
  const dropped = new Set(assigned.filter((key) => !lines.has(key))).size
  return { record: revise(app, record, { basis, roles }), dropped }
}

export function finalize(app: App, record: DecompositionRecord, createdAt = now()): DecompositionRecord {
  const snapshot = {
    basis: basisOf(app, record).map(({ id, title, basisVersion, content }) => ({
      requirementId: id,
      title,
      version: basisVersion,
      items: itemsOf(content),
    })),
    roles: record.roles.map(({ id, name, duties, blueprint, items }) => ({
      id,
      name,
      duties,
      blueprintId: blueprint?.id,
      blueprintVersion: blueprint?.version,
      items: items.map(refOf),
    })),
  }
  const versions = [...record.versions, { version: record.versions.length + 1, createdAt, snapshot }]
  return revise(app, record, { status: 'final', versions, updatedAt: createdAt })
}
