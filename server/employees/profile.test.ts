import { existsSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, vi } from 'vitest'
import type { AgentSessionsReport } from '@/core/api/employees/employees'
import type { MemoryList, MemoryViews } from '@/core/api/employees/memories'
import type { AgentRun, AgentRunEvent, TriageEconomics, WakeEconomics } from '@/core/api/employees/observability'
import type { ComputerMigration } from '@/core/api/employees/self-serve'
import type { WorkMethodList } from '@/core/api/knowledge/work-methods'
import { setComputerStatus } from '../computers/computers'
import { found } from '../http/refusal'
import { askApproval } from '../inbox/approvals'
import { findWorkplace } from '../remote/workplace'
import { workspaceFolder } from '../remote/workspace'
import { conversations, people, type TestServer } from '../testing'
import { caller } from '../testing/caller'
import { test } from '../testing/fixture'
import { fromNow, HOUR } from '../time'

const MIGRATIONS = '/kovra/agents/you/computer-migrations'
const migrationIn = (server: TestServer) =>
  expect.poll(() => server.app.db.migrations.all().at(-1), { timeout: 10_000 })
const computerOfYou = (server: TestServer) => server.app.db.employees.get('you')?.config.computerId
const switchSpare = (server: TestServer, status: 'online' | 'offline') =>
  server.write(() => setComputerStatus(server.app, { id: 'pc-spare' }, status))

test('private memories are hidden from members, and their owner learns of a manager’s look', async ({
  server,
  admin,
  member,
}) => {
  const designer = await server.signIn(people.designer.email)
  const privateOf = async ({ get }: typeof admin) =>
    (await get<MemoryList>('/kovra/agents/yan/memories')).items.flatMap((item) => item.private?.ownerId ?? [])
  expect(await privateOf(member)).toEqual([])
  expect(await privateOf(designer)).toEqual(['chen'])
  expect(await privateOf(admin)).toEqual(['lin', 'chen'])
  await privateOf(admin)
  await admin.patch('/kovra/agents/yan/memories', { path: 'private/chen/drafts.md', body: '初稿直接进群。' })
  const { items } = await designer.get<MemoryViews>('/kovra/me/memory-views?agentId=yan')
  expect(items.map(({ action, viewerId }) => `${viewerId} ${action}`)).toEqual(['zhou edited', 'zhou viewed'])
})

test('asking for memories wakes the computer that holds them', async ({ server, owner }) => {
  server.write(() => setComputerStatus(server.app, { id: 'pc-kiln' }, 'standby'))
  await expect(owner.get('/kovra/agents/you/memories')).rejects.toMatchObject({ code: 'computer_waking' })
  await expect
    .poll(() => owner.get('/kovra/agents/you/memories'))
    .toMatchObject({ location: 'computer', health: { orphans: 1, huge: 1 } })
})

test('a migration waits for its target over a restart, is started once, and then switches', async ({
  server,
  owner,
}) => {
  switchSpare(server, 'offline')
  const start = { computerId: 'pc-spare', requestId: 'once' }
  await owner.post(MIGRATIONS, start)
  await owner.post(MIGRATIONS, start)
  await migrationIn(server).toMatchObject({
    waitingFor: 'target_offline',
    progress: { fileCount: expect.toSatisfy((n) => n > 4) },
  })
  await expect(owner.post('/agents/you/computer', { computerId: 'pc-desk' })).rejects.toMatchObject({
    code: 'computer_migration_in_progress',
  })
  await server.restart()
  expect(computerOfYou(server)).toBe('pc-kiln')
  switchSpare(server, 'online')
  await migrationIn(server).toMatchObject({ status: 'completed' })
  expect([computerOfYou(server), server.app.db.migrations.all().length]).toEqual(['pc-spare', 1])
})

test('a plain move leaves memory and files behind until the employee is back; a migration takes them along and leaves a copy', async ({
  server,
  owner,
}) => {
  const folder = () => {
    const workplace = findWorkplace(server.app, 'songjian', computerOfYou(server) ?? '', 'you')
    return workspaceFolder(server.app, found(workplace, 'Workplace'))
  }
  const belongings = async () => [
    (await owner.get<MemoryList>('/kovra/agents/you/memories')).items.length,
    existsSync(join(folder(), 'glazes.txt')),
  ]
  writeFileSync(join(folder(), 'glazes.txt'), '青釉')
  await owner.post('/agents/you/computer', { computerId: 'pc-spare' })
  expect(await belongings()).toEqual([0, false])
  await owner.post('/agents/you/computer', { computerId: 'pc-kiln' })
  expect(await belongings()).toEqual([3, true])
  await owner.post(MIGRATIONS, { computerId: 'pc-spare' })
  await migrationIn(server).toMatchObject({ status: 'completed' })
  expect(await belongings()).toEqual([3, true])

  rmSync(join(folder(), 'glazes.txt'))
  await owner.delete('/kovra/agents/you/memories?path=kilns/two.md')
  await owner.post('/agents/you/computer', { computerId: 'pc-kiln' })
  expect(await belongings()).toEqual([3, true])
  await owner.post(MIGRATIONS, { computerId: 'pc-spare' })
  await migrationIn(server).toMatchObject({ status: 'completed', asideCount: expect.toSatisfy((n) => n > 2) })
  expect(await belongings()).toEqual([3, true])
})

test('a migration that is cancelled or refused at the switch leaves the employee, and a retry moves it', async ({
  server,
  owner,
}) => {
  const { db } = server.app
  const start = async () =>
    (await owner.post<{ migration: ComputerMigration }>(MIGRATIONS, { computerId: 'pc-spare' })).migration.id
  switchSpare(server, 'offline')
  expect(await owner.post(`/kovra/computer-migrations/${await start()}/cancel`)).toMatchObject({
    migration: { status: 'cancelled' },
  })
  const current = () => owner.get<object>(`${MIGRATIONS}/current`)
  expect(await current()).toMatchObject({ migration: { status: 'cancelled' } })
  const { config } = found(db.employees.get('you'), 'Employee')
  server.write(() => db.employees.update({ id: 'you' }, { config: { ...config, computerId: 'pc-spare' } }))
  expect(await current(), 'it says that the employee has stayed').toEqual({ migration: null })
  server.write(() => db.employees.update({ id: 'you' }, { config }))

  const id = await start()
  server.write(() =>
    db.computers.update(
      { id: 'pc-spare' },
      { status: 'online', placement: { role: 'dedicated', exclusiveAgentId: 'yan' } },
    ),
  )
  await migrationIn(server).toMatchObject({
    status: 'failed',
    errorCode: 'switch_refused',
    refusalCode: 'self_serve_computer_unavailable',
  })
  expect(computerOfYou(server)).toBe('pc-kiln')
  server.write(() => db.computers.update({ id: 'pc-spare' }, { placement: null }))
  await owner.post(`/kovra/computer-migrations/${id}/retry`, { requestId: 'again' })
  await migrationIn(server).toMatchObject({ status: 'completed' })
})

test('a move that stalls half-way holds answers back, and is given up after an hour', async ({ server, owner }) => {
  const { db } = server.app
  switchSpare(server, 'offline')
  const { migration } = await owner.post<{ migration: ComputerMigration }>(MIGRATIONS, { computerId: 'pc-spare' })
  await migrationIn(server).toMatchObject({ waitingFor: 'target_offline' })
  server.write(() => db.migrations.update(migration, { status: 'installing' }))
  const runs = db.runs.by('employee', 'you').length
  const chat = await owner.post<{ id: string }>('/conversations/direct', { otherId: 'you' })
  await owner.post(`/conversations/${chat.id}/messages`, { body: '二号窑怎么样？' })
  expect(db.runs.by('employee', 'you')).toHaveLength(runs)
  server.write(() => db.migrations.update(migration, { updatedAt: fromNow(-2 * HOUR) }))
  await migrationIn(server).toMatchObject({ status: 'failed', errorCode: 'hold_expired' })
  await expect
    .poll(() => db.runs.by('employee', 'you').slice(runs), { timeout: 10_000 })
    .toMatchObject([{ status: 'completed' }])
})

test('approving a hire hires, and approving a move moves', async ({ server, owner }) => {
  const asked = { companyId: 'songjian', summary: '', requesterId: 'guan', adminOnly: true }
  const offer = { name: '小满', role: '排班', jobDescription: '每周五排好下周的窑次。' }
  const approvals = server.write(() => [
    askApproval(server.app, 'agent_hire', { ...asked, subject: { computerId: null, offer } }),
    askApproval(server.app, 'agent_move', {
      ...asked,
      agentId: 'you',
      subject: { fromId: 'pc-kiln', toId: 'pc-spare' },
    }),
  ])
  for (const { id } of approvals) await owner.post(`/kovra/approvals/${id}/approve`)
  expect(server.app.db.employees.all().at(-1)).toMatchObject({
    name: '小满',
    config: { selfServe: true, computerId: 'pc-base' },
  })
  expect(computerOfYou(server)).toBe('pc-spare')
})

test('a proposal needs its person’s consent, and every change of a method is a new version', async ({
  owner,
  admin,
}) => {
  const method = '/kovra/learning/agents/yan/work-methods'
  await owner.post('/kovra/learning/candidates/method-checks-private/consent/accept')
  await admin.post(`${method}/copy-tone/rollback`, { version: 1 })
  await expect(admin.post('/kovra/learning/candidates/method-tone-shorter/confirm')).rejects.toMatchObject({
    code: 'candidate_stale',
  })
  await admin.post(`${method}/launch-checks/disable`)
  const { workMethods } = await owner.get<WorkMethodList>(method)
  expect(workMethods.map(({ skillName, version, state, ruleCount }) => [skillName, version, state, ruleCount])).toEqual(
    [
      ['copy-tone', 3, 'active', 2],
      ['launch-checks', 5, 'stopped', 4],
      ['post-titles', 2, 'stopped', 2],
    ],
  )
})

test('a question in chat is a run in the developer view, and the totals move by its cost', async ({
  server,
  owner,
}) => {
  const { get } = caller(server.url, { authorization: `Bearer ${owner.token}`, 'x-mirvox-dev-mode': '1' })
  const read = <Answer>(what: string) => get<Answer>(`/agents/observability/${what}?agentId=qing`)
  const spent = async () =>
    read<TriageEconomics>('triage').then(({ turnCount, avgTurnCostUsd }) => turnCount * avgTurnCostUsd)
  const before = await spent()
  await owner.post(`/conversations/${conversations.withBookkeeper}/messages`, { body: '对一下账' })
  await expect
    .poll(async () => (await read<AgentRun[]>('runs'))[0])
    .toMatchObject({ status: 'completed', toolCallCount: 1 })
  const [run] = await read<AgentRun[]>('runs')
  const events = await read<AgentRunEvent[]>(`runs/${run?.id}/events`)
  expect(events.map(({ kind }) => kind).join(' ')).toMatch(
    /^run.started model.request model.response tool.\S+ model.request model.response run.completed$/,
  )
  const cost = events.reduce((sum, { data }) => sum + Number(data?.costUsd ?? 0), 0)
  expect(cost).toBeGreaterThan(0)
  expect((await spent()) - before).toBeCloseTo(cost, 8)
  const { buckets, turnsPerMessage } = await read<WakeEconomics>('wakes')
  expect(buckets[1]).toMatchObject({ conversationKind: 'direct', runs: 1, silentRuns: 0 })
  expect(turnsPerMessage.at(-1)).toMatchObject({ conversationKind: 'direct', turns: 1 })

  const ledgerReads = vi.spyOn(server.app.db.usage, 'by')
  expect(await get('/agents/observability/runs?limit=1&status=completed')).toHaveLength(1)
  expect(ledgerReads).toHaveBeenCalledTimes(1)
})

test('work directories over their limit are a to-do for those who manage the employee', async ({
  server,
  owner,
  member,
}) => {
  const { db } = server.app
  const alerts = async ({ get }: typeof owner) =>
    (await get<{ items: { kind: string }[] }>('/kovra/todo')).items.filter(({ kind }) => kind === 'work_dirs_alert')
  expect(await alerts(owner)).toEqual([])
  const item = db.workItems.all().find(({ workDir, files }) => workDir?.employeeId === 'yan' && files.length > 0)
  server.write(() => db.files.update({ id: item?.files[0]?.key ?? '' }, { size: 21 * 2 ** 30 }))
  expect(await owner.get('/kovra/agents/yan/sessions')).toMatchObject({ live: { disk: { overLimit: true } } })
  expect([await alerts(owner), await alerts(member)]).toMatchObject([[{ agent: { id: 'yan' } }], []])
})

test('whoever gave an employee work may release its directory, and no other member', async ({ server, member }) => {
  const designer = await server.signIn(people.designer.email)
  server.write(() => server.app.db.workItems.update({ id: 'wi-copy' }, { ownerId: 'yan', createdBy: people.member.id }))
  const release = ({ post }: typeof member) => post('/kovra/agents/yan/work-dirs/wi-copy/release')
  const { live } = await member.get<AgentSessionsReport>('/kovra/agents/yan/sessions')
  expect(live?.dirs).toMatchObject([{ workItemId: 'wi-copy', ownerId: people.member.id }])
  await expect(release(designer)).rejects.toMatchObject({ status: 403 })
  await release(member)
})
