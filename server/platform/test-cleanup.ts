// Deletes an internal company's finished test data: exactly what was previewed, and nothing that is still referred to.
import type {
  TestCleanupApplyResult,
  TestCleanupCandidates,
  TestCleanupPreviewResult,
  TestCleanupSelection,
  TestCleanupSetup,
} from '@/core/api/platform/test-cleanup'
import { lookUp } from '@/core/rules/values'
import type { App } from '../app'
import { audit } from '../company/audit'
import { requireFlag } from '../company/flags'
import { employeeOf, employeesOf } from '../company/participants'
import { Body } from '../http/body'
import { membersOf } from '../http/membership'
import { companyAt } from '../http/operator'
import { conflict, found, invalid } from '../http/refusal'
import { asOperator, type PersonCall } from '../http/route'
import { hashOf, newId } from '../ids'
import type { Row, Table } from '../store/table'
import type { RecordIn, Tables } from '../store/tables'
import { fromNow, hasPassed, MINUTE, now } from '../time'
import type { TestScopeRecord } from './records'

const LISTED = 100

type Reference = string | null | undefined
type ReferenceField = 'conversationId' | 'conversation_id' | 'workItemId' | 'messageId'
/** So that no table with such a field can be forgotten below. */
type Referring = {
  [Name in keyof Tables]: Extract<keyof RecordIn<Name>, ReferenceField> extends never ? never : Name
}[keyof Tables]

type Needs<Name extends keyof Tables> = { of(row: RecordIn<Name>): Reference[] }['of']

/** The group, messages and work item that a row still needs. What is over outlives them. */
const REFERENCES: { [Name in Referring]: Needs<Name> } & { [Name in keyof Tables]?: Needs<Name> } = {
  approvals: ({ status, workItemId, messageId }) => (status === 'pending' ? [workItemId, messageId] : []),
  callTurns: () => [],
  cards: ({ workItemId }) => [workItemId],
  convenes: ({ conversation_id }) => [conversation_id],
  documents: ({ conversationId, onlyInChat, workItemId }) => [conversationId, onlyInChat, workItemId],
  events: ({ status, targetConversationId, workItemId }) =>
    status === 'active' || status === 'paused' ? [targetConversationId, workItemId] : [],
  heldTurns: ({ conversationId, messageId }) => [conversationId, messageId],
  interviews: ({ workItemId }) => [workItemId],
  knowledge: ({ workItemId, refs }) => [workItemId, ...refs.map(({ id }) => id)],
  liveCalls: ({ conversationId, messageId }) => [conversationId, messageId],
  memories: ({ conversationId }) => [conversationId],
  messages: () => [],
  methodVersions: ({ conversationId, anchorMessageId }) => [conversationId, anchorMessageId],
  runs: () => [],
  turns: ({ conversationId, messageId }) => [conversationId, messageId],
  usage: () => [],
  webLogins: ({ status, conversationId, messageId }) => (status === 'pending' ? [conversationId, messageId] : []),
  workItems: ({ source, question, files }) => [
    source?.id,
    source?.conversationId,
    question?.messageId,
    ...files.map(({ messageId }) => messageId),
  ],
}

function referencesIn({ db }: App, companyId: string) {
  return Object.entries<Table<Row>>(db).flatMap(([name, table]) => {
    const needsOf = lookUp<(row: never) => Reference[]>(REFERENCES, name)
    const rows = table.all().filter((row) => 'companyId' in row && row.companyId === companyId)
    return needsOf ? rows.map((row) => ({ name, row, needs: needsOf(row as never) })) : []
  })
}

function requireInternal(app: App, companyId: string): void {
  requireFlag(app, companyId, 'kovra_test_data_cleanup')
  const isOperator = (userId: string) =>
    app.db.users.get(userId)?.operator && app.db.users.get(userId)?.standing === 'active'
  if (!membersOf(app, companyId).every(({ userId }) => isOperator(userId)))
    throw conflict('测试企业里的真人必须都是在用的平台操作人员')
}

function scopeOf(app: App, projectId: string): TestScopeRecord {
  const scope = found(app.db.testScopes.get(projectId), 'Test project')
  requireInternal(app, scope.companyId)
  return scope
}

function register(call: PersonCall): void {
  const { db, body } = call
  const scope = new Body(body.fields.scope)
  const [companyId, agentIds] = [scope.text('companyId'), [...new Set(scope.texts('agentIds'))]]
  requireInternal(call, companyId)
  const projects = db.projects.by('company', companyId)
  const { id, name } = found(
    projects.find((project) => project.id === scope.text('projectId')),
    'Project',
  )
  if (body.rawText('confirmation') !== name) throw invalid('输入的不是项目全名')
  if (agentIds.length < 1 || agentIds.length > 4) throw invalid('请选择 1 到 4 名员工')
  const elsewhere = [
    ...projects.flatMap((project) => (project.id === id ? [] : project.members.map((member) => member.id))),
    ...db.conversations
      .by('company', companyId)
      .flatMap((chat) => (chat.kind === 'group' && chat.projectId !== id ? chat.members : [])),
  ]
  for (const agentId of agentIds) {
    const employee = found(employeeOf(call, companyId, agentId), 'Employee')
    if (elsewhere.includes(agentId)) throw conflict(`${employee.name}还在这个项目之外工作`)
  }
  db.testScopes.put({ id, companyId, agentIds })
  audit(call, { kind: 'test_project_registered', companyId, objectId: id, detail: { projectId: id, agentIds } })
}

function candidatesOf({ db }: App, { id: projectId, companyId, agentIds }: TestScopeRecord) {
  const within = <Record extends { projectId: string | null }>(records: readonly Record[]) =>
    records.filter((record) => record.projectId === projectId)
  const runs = within(db.runs.by('company', companyId))
  const isIdle = (id: string) =>
    !runs.some((run) => run.status === 'running' && [run.conversationId, run.workItemId].includes(id))
  return {
    groups: within(db.conversations.by('company', companyId))
      .filter(({ kind }) => kind === 'group')
      .map(({ id, title, archived }) => ({ id, title, eligible: archived !== null && isIdle(id) })),
    works: within(db.workItems.by('company', companyId)).map(({ id, title, endedAt }) => ({
      id,
      title,
      eligible: endedAt !== null && isIdle(id),
    })),
    runs: runs
      .filter(({ employeeId }) => agentIds.includes(employeeId))
      .map(({ id, status, steps }) => ({ id, status, eligible: status !== 'running' && steps.length > 0 })),
  }
}

function planOf(app: App, scope: TestScopeRecord, selection: TestCleanupSelection) {
  const { db } = app
  const candidates = candidatesOf(app, scope)
  for (const kind of ['groups', 'works', 'runs'] as const) {
    const unfit = selection[kind].find((id) => !candidates[kind].some((each) => each.id === id && each.eligible))
    if (unfit) throw conflict(`${unfit} 不是这个项目里已结束的测试数据`)
  }
  // A group or a work item goes with all that is part of it, or stays whole.
  let wholes: Record<string, readonly Row[]>[] = [
    ...selection.groups.map((id) => ({
      conversations: [db.conversations.get(id) ?? []].flat(),
      messages: db.messages.by('conversation', id),
      marks: db.marks.by('company', scope.companyId).filter((marks) => marks.id.split(':').includes(id)),
    })),
    ...selection.works.map((id) => ({
      workItems: [db.workItems.get(id) ?? []].flat(),
      cards: db.cards.by('company', scope.companyId).filter((card) => card.workItemId === id),
    })),
  ]
  const references = referencesIn(app, scope.companyId)
  const held: TestCleanupPreviewResult['held'] = []
  // What stays may hold another: a work item that waits for an approval keeps the group that it came from.
  for (let before = Infinity; wholes.length < before; ) {
    before = wholes.length
    const leaving = new Set(wholes.flatMap((whole) => Object.values(whole).flat()))
    const staying = references.filter(({ row }) => !leaving.has(row))
    wholes = wholes.filter((whole) => {
      const own = new Set(Object.values(whole).flatMap((part) => part.map(({ id }) => id)))
      const referrer = staying.find(({ needs }) => needs.some((id) => id && own.has(id)))
      if (!referrer) return true
      const [table = ''] = Object.keys(whole)
      held.push({ table, key: whole[table]?.[0]?.id, reason: `仍被 ${referrer.name} 的 ${referrer.row.id} 引用` })
      return false
    })
  }
  const rows: Record<string, Row[]> = {}
  for (const whole of wholes)
    for (const [name, part] of Object.entries(whole)) rows[name] = [...(rows[name] ?? []), ...part]
  const runSteps = selection.runs.flatMap(
    (runId) => db.runs.get(runId)?.steps.map((step) => ({ runId, ...step })) ?? [],
  )
  const backup = { ...rows, runSteps }
  const counts = Object.fromEntries(
    Object.entries(backup).flatMap(([name, part]) => (part.length ? [[name, part.length]] : [])),
  )
  // Of the text that the console saves, so that the file can be checked against it.
  return {
    rows,
    backup,
    held,
    counts,
    total: Object.values(backup).flat().length,
    sha256: hashOf(JSON.stringify(backup, null, 2)),
  }
}

function preview(call: PersonCall): TestCleanupPreviewResult {
  const scope = scopeOf(call, call.param('id'))
  const { id: projectId, companyId } = scope
  const ids = (kind: string) => [...new Set(call.body.texts(kind))]
  const selection = { groups: ids('groups'), works: ids('works'), runs: ids('runs') }
  const { backup, held, counts, total, sha256 } = planOf(call, scope, selection)
  const result = { held, counts, total, sha256, expiresAt: fromNow(30 * MINUTE) }
  const { id } = call.db.cleanupPreviews.put({
    id: newId('cleanup-'),
    companyId,
    projectId,
    selection,
    backup,
    appliedAt: null,
    ...result,
  })
  audit(call, { kind: 'test_cleanup_previewed', companyId, objectId: projectId, detail: { id, total, sha256 } })
  return { token: id, ...result }
}

function apply(call: PersonCall): TestCleanupApplyResult {
  const { db } = call
  const previewed = found(db.cleanupPreviews.get(call.param('id')), 'Preview')
  const { id, companyId, projectId, selection, total, held, appliedAt } = previewed
  if (call.body.rawText('confirmation') !== projectId) throw invalid('输入的不是测试项目编号')
  const result = { alreadyApplied: appliedAt !== null, deleted: total, held: held.length }
  if (appliedAt) return result
  if (hasPassed(previewed.expiresAt)) throw conflict('预览已经过期，请重新预览')
  const { rows, sha256 } = planOf(call, scopeOf(call, projectId), selection)
  if (sha256 !== previewed.sha256) throw conflict('数据在预览后发生了变化，请重新预览')

  for (const [name, table] of Object.entries<Table<Row>>(db)) table.remove(rows[name] ?? [])
  for (const runId of selection.runs) db.runs.update({ id: runId }, { steps: [] })
  db.cleanupPreviews.update(previewed, { appliedAt: now() })
  audit(call, { kind: 'test_cleanup_completed', companyId, objectId: projectId, detail: { id, ...previewed.counts } })
  return result
}

export const testCleanupRoutes = [
  asOperator('GET /admin/kovra/test-cleanup', (call): TestCleanupSetup => {
    const { db } = call
    const { id: companyId } = companyAt(call)
    requireFlag(call, companyId, 'kovra_test_data_cleanup')
    return {
      registered: db.testScopes
        .by('company', companyId)
        .map(({ id, agentIds }) => ({ projectId: id, projectName: db.projects.get(id)?.name ?? id, agentIds })),
      projects: db.projects.by('company', companyId).map(({ id, name }) => ({ id, name })),
      agents: employeesOf(call, companyId).map(({ id, name }) => ({ id, name })),
    }
  }),
  asOperator('POST /admin/kovra/test-cleanup/projects', register),
  asOperator('GET /admin/kovra/test-cleanup/projects/:id', (call): TestCleanupCandidates => {
    const { groups, works, runs } = candidatesOf(call, scopeOf(call, call.param('id')))
    const latest = <Item>(items: Item[]) => items.slice(-LISTED).reverse()
    return {
      groups: latest(groups),
      works: latest(works),
      runs: latest(runs),
      truncated: [groups, works, runs].some(({ length }) => length > LISTED),
    }
  }),
  asOperator('POST /admin/kovra/test-cleanup/projects/:id/preview', preview),
  asOperator('GET /admin/kovra/test-cleanup/previews/:id/backup', (call) => {
    const { id, companyId, projectId, backup } = found(call.db.cleanupPreviews.get(call.param('id')), 'Preview')
    audit(call, { kind: 'test_cleanup_exported', companyId, objectId: projectId, detail: { id } })
    return backup
  }),
  asOperator('POST /admin/kovra/test-cleanup/previews/:id/apply', apply),
]
