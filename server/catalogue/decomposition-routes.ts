import type { Decomposition, DecompositionVersion, ItemRef } from '@/core/api/platform/requirements'
import {
  COVERAGES,
  MAX_DECOMPOSITION_TITLE_CHARS,
  MAX_ROLE_NAME_CHARS,
  requirementItemKey,
  sameItem,
} from '@/core/rules/platform/decompositions'
import { audit } from '../company/audit'
import type { Body } from '../http/body'
import { createOnce } from '../http/once'
import { companyAt } from '../http/operator'
import { conflict, found, invalid } from '../http/refusal'
import { asOperator, type OpenCall } from '../http/route'
import { newId } from '../ids'
import { blueprintOf } from '../templates/blueprints'
import { now } from '../time'
import {
  basisOf,
  createDecomposition,
  draftRoles,
  finalize,
  linesOf,
  revise,
  takeIn,
  toDecomposition,
} from './decompositions'
import type { DecompositionRecord, RoleRecord } from './records'

const ONE = '/admin/kovra/decompositions/:id'

const recordAt = (call: OpenCall) => found(call.db.decompositions.get(call.param('id')), 'Decomposition')
const changedMeanwhile = () => conflict('这份拆解在别处改过了', 'revision_conflict')
const readTitle = ({ body }: OpenCall) => body.optionalText('title', MAX_DECOMPOSITION_TITLE_CHARS) ?? ''
const readItem = (body: Body): ItemRef => ({ requirementId: body.text('requirementId'), itemId: body.text('itemId') })

function atRevision(call: OpenCall): DecompositionRecord {
  const record = recordAt(call)
  if (record.revision !== call.body.text('revision')) throw changedMeanwhile()
  return record
}

function log(call: OpenCall, kind: string, record: DecompositionRecord): DecompositionRecord {
  audit(call, { kind, companyId: record.companyId, objectId: record.id, detail: { name: record.title } })
  return record
}

const answer = (call: OpenCall, record: DecompositionRecord, kind = 'decomposition_saved') =>
  toDecomposition(call, log(call, kind, record))

function readRoles(call: OpenCall, record: DecompositionRecord): RoleRecord[] {
  const lines = linesOf(basisOf(call, record))
  const stored = new Map(record.roles.map((role) => [role.id, role]))
  return call.body.objects('roles').map((body, index) => {
    const id = body.optionalText('id')
    const earlier = id ? found(stored.get(id), 'Role') : { id: newId('role-'), blueprint: null, marks: [] }
    stored.delete(earlier.id)
    const name = body.optionalText('name', MAX_ROLE_NAME_CHARS)
    if (!name) throw invalid(`第 ${index + 1} 个岗位还没有名字`)
    const items = new Map(body.objects('items').map((item) => [requirementItemKey(readItem(item)), readItem(item)]))
    if ([...items.keys()].some((key) => !lines.has(key))) throw invalid(`「${name}」有条目不在所依据的版本里`)
    return {
      ...earlier,
      name,
      duties: body.rawText('duties', 10_000),
      rationale: body.rawText('rationale', 10_000),
      items: [...items.values()],
      marks: earlier.marks.filter(
        (mark) => items.has(requirementItemKey(mark)) || !lines.has(requirementItemKey(mark)),
      ),
    }
  })
}

function changeRole(call: OpenCall, change: (role: RoleRecord, record: DecompositionRecord) => Partial<RoleRecord>) {
  const record = recordAt(call)
  const place = record.roles.findIndex(({ id }) => id === call.param('roleId'))
  const role = found(record.roles[place], 'Role')
  return answer(call, revise(call, record, { roles: record.roles.with(place, { ...role, ...change(role, record) }) }))
}

export const decompositionRoutes = [
  asOperator('POST /admin/kovra/companies/:companyId/decompositions', (call): Decomposition => {
    const [company, ids] = [companyAt(call), call.body.texts('requirementIds')]
    if (ids.length === 0) throw invalid('至少选一份需求')
    const create = () => log(call, 'decomposition_created', createDecomposition(call, company.id, readTitle(call), ids))
    return toDecomposition(call, createOnce(call, 'Decomposition', call.db.decompositions, create))
  }),

  asOperator(`GET ${ONE}`, (call): Decomposition => toDecomposition(call, recordAt(call))),

  asOperator(`PUT ${ONE}`, (call): Decomposition => {
    const record = atRevision(call)
    return answer(call, revise(call, record, { title: readTitle(call), roles: readRoles(call, record) }))
  }),

  asOperator(`POST ${ONE}/draft`, (call): Decomposition => {
    const [record, began] = [recordAt(call), Date.now()]
    if (record.roles.length > 0 && !call.body.flag('replace', false)) throw changedMeanwhile()
    const roles = draftRoles(call, record)
    const note = '每份需求一个岗位，待确认的问题没有分配。'
    const drafted = { at: now(), model: '本地规则', ms: Date.now() - began, note, droppedRefs: 0 }
    return answer(call, revise(call, record, { roles, drafted }))
  }),

  asOperator(`POST ${ONE}/finalize`, (call): Decomposition => {
    const record = atRevision(call)
    if (record.status === 'final' || record.roles.length === 0) throw invalid('没有可以定稿的改动')
    return answer(call, finalize(call, record), 'decomposition_finalized')
  }),

  asOperator(`GET ${ONE}/versions/:number`, (call): { version: DecompositionVersion } => ({
    version: found(recordAt(call).versions[Number(call.param('number')) - 1], 'Version'),
  })),

  asOperator(`POST ${ONE}/requirements`, (call): Decomposition & { dropped: number } => {
    const { record, dropped } = takeIn(call, recordAt(call), call.body.text('requirementId'))
    return { ...answer(call, record), dropped }
  }),

  asOperator(`DELETE ${ONE}/requirements/:requirementId`, (call): Decomposition => {
    const record = recordAt(call)
    const stays = ({ requirementId }: { requirementId: string }) => requirementId !== call.param('requirementId')
    const basis = record.basis.filter(stays)
    if (basis.length === 0) throw invalid('拆解至少要依据一份需求')
    const roles = record.roles.map((role) => ({
      ...role,
      items: role.items.filter(stays),
      marks: role.marks.filter(stays),
    }))
    return answer(call, revise(call, record, { basis, roles }))
  }),

  asOperator(`PUT ${ONE}/roles/:roleId/blueprint`, (call) =>
    changeRole(call, (role) => {
      const id = call.body.optionalText('blueprintId')
      const blueprint = id ? { id, version: call.body.number('version', 1, Infinity) } : null
      if (blueprint) found(blueprintOf(call, blueprint), 'Template')
      // A mark says what one template covers, and nothing about another.
      return { blueprint, marks: id === role.blueprint?.id ? role.marks : [] }
    }),
  ),

  asOperator(`PUT ${ONE}/roles/:roleId/coverage`, (call) =>
    changeRole(call, (role, record) => {
      const [item, value] = [readItem(call.body), call.body.oneOf('coverage', [...COVERAGES, null])]
      const others = role.marks.filter((mark) => !sameItem(item)(mark))
      if (!value) return { marks: others }
      const markedLine = linesOf(basisOf(call, record)).get(requirementItemKey(item))
      if (!role.blueprint || markedLine === undefined || !role.items.some(sameItem(item)))
        throw invalid('只能给已关联模板的岗位所承接的条目做标记')
      const note = call.body.optionalText('note') ?? undefined
      return { marks: [...others, { ...item, coverage: { value, markedLine, note } }] }
    }),
  ),
]
