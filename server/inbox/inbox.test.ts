import { expect } from 'vitest'
import type { Budget } from '@/core/api/billing/budgets'
import type { ApprovalCard, ApprovalList } from '@/core/api/inbox/approvals'
import type { TodoList } from '@/core/api/inbox/todo'
import { toBudget } from '../billing/budgets'
import { UNITS_PER_YUAN } from '../billing/prices'
import { setComputerStatus } from '../computers/computers'
import { found } from '../http/refusal'
import { approvals, budgets, type Caller, companies, conversations, people, type TestServer } from '../testing'
import { test } from '../testing/fixture'
import { askApproval } from './approvals'

const listed = async (caller: Caller) => {
  const { rows, pending } = await caller.get<ApprovalList>('/kovra/approvals?status=all')
  return { ids: rows.map(({ id }) => id), pending }
}
const badge = async (caller: Caller) => (await caller.get<{ badge: number }>('/kovra/todo/count')).badge

test('a member sees only their own approvals, and a head those that are theirs to decide', async ({
  server,
  owner,
  member,
}) => {
  const [head, bystander] = [
    await server.signIn(people.kilnMaster.email),
    await server.signIn(people.photographer.email),
  ]
  expect((await listed(owner)).ids).toEqual(expect.arrayContaining(Object.values(approvals)))
  expect(await listed(member)).toEqual({ ids: [approvals.access], pending: 0 })
  expect(await listed(bystander)).toEqual({ ids: [], pending: 0 })
  expect((await listed(head)).ids).toContain(approvals.access)
  expect((await listed(head)).ids).not.toContain(approvals.purchase)

  await expect(head.post(`/kovra/approvals/${approvals.purchase}/approve`)).rejects.toMatchObject({
    code: 'approval_forbidden',
  })
  await head.post(`/kovra/approvals/${approvals.access}/approve`)
  await expect(owner.post(`/kovra/approvals/${approvals.access}/reject`)).rejects.toMatchObject({
    code: 'approval_not_pending',
  })
})

test('a head raises a budget by no more than its own limit', async ({ server }) => {
  const head = await server.signIn(people.kilnMaster.email)
  const subject = { budgetId: budgets.near, credits: 500 * UNITS_PER_YUAN }
  const request = { companyId: companies.songjian, subject, summary: 'More', requesterId: 'you', agentId: 'you' }
  const approve = `/kovra/approvals/${server.write(() => askApproval(server.app, 'budget', request)).id}/approve`
  await expect(head.post(approve, { credits: '1900.0000001' })).rejects.toMatchObject({
    code: 'budget_increase_too_large',
  })
  await expect(head.post(approve, { credits: '-5' })).rejects.toMatchObject({ status: 400 })
  await head.post(approve)
  const raised = toBudget(server.app, found(server.app.db.budgets.get(budgets.near), 'Budget'))
  expect(raised).toMatchObject({ limitCredits: '1900', increaseCredits: '1900', status: 'ok', pendingApprovalId: null })
})

test('the badge counts what waits for each person', async ({ server, owner, member }) => {
  const head = await server.signIn(people.kilnMaster.email)
  const badges = () => Promise.all([owner, head, member].map(badge))
  const [ofOwner = 0, ofHead = 0, ofMember] = await badges()
  await owner.post(`/kovra/approvals/${approvals.purchase}/reject`)
  expect(await badges()).toEqual([ofOwner - 1, ofHead, ofMember])
  server.write(() => setComputerStatus(server.app, { id: 'pc-kiln' }, 'offline'))
  expect(await badges()).toEqual([ofOwner, ofHead + 1, ofMember])
})

test('marks are each person’s own, and only an alert can be dismissed', async ({ owner, admin }) => {
  const list = (caller: Caller) => caller.get<TodoList>('/kovra/todo')
  const [before, ofAdmin] = [await list(owner), await list(admin)]
  const mark = (kind: string, state: string) =>
    owner.post('/kovra/todo/state', { key: before.items.find((item) => item.kind === kind)?.key, state })
  await mark('budget_alert', 'dismissed')
  await mark('approval', 'read')
  await expect(mark('approval', 'dismissed')).rejects.toMatchObject({ status: 409 })
  await expect(mark('budget_alert', 'read')).rejects.toMatchObject({ code: 'todo_item_not_found' })
  const after = await list(owner)
  expect([after.items.length, await badge(owner)]).toEqual([before.badge - 1, before.badge - 1])
  expect(after.items.filter(({ read }) => read).map(({ kind }) => kind)).toEqual(['approval'])
  expect(await list(admin)).toEqual(ofAdmin)
})

/** Asks the writer, and gives the path of the card with which it answers. */
async function cardAfter(server: TestServer, caller: Caller, body: string) {
  const cards = () =>
    server.app.db.messages.by('conversation', conversations.withWriter).filter((each) => each.approvalId)
  const before = cards().length
  await caller.post(`/conversations/${conversations.withWriter}/messages`, { body })
  await expect.poll(() => cards().length).toBe(before + 1)
  const { id, approvalId } = found(cards().at(-1), 'Card')
  return { approval: `/kovra/approvals/${approvalId}`, card: `/kovra/approvals/${approvalId}/card?messageId=${id}` }
}

test('a tool call waits for its card, which only the chat’s members see, and sends each decider one push', async ({
  server,
  owner,
  admin,
}) => {
  for (const caller of [owner, admin]) await caller.post('/push/register', { platform: 'ios', token: caller.userId })
  const first = await cardAfter(server, owner, '退款走一下审批')
  const pushed = server.outbox().flatMap(({ kind, to }) => (kind === 'push' ? to : []))
  expect(pushed.sort()).toEqual([people.owner.email, people.admin.email])
  const second = await cardAfter(server, owner, 'approval 到哪了')
  expect(await owner.get(first.card)).toMatchObject({ supersededBy: expect.any(String), requiresFullReview: true })
  await expect(admin.get(second.card)).rejects.toMatchObject({ status: 404 })
  await admin.post(`${second.approval}/approve`)
  await expect.poll(async () => (await owner.get<ApprovalCard>(second.card)).usedAt).not.toBeNull()
})

test('a budget holds a chat’s run until more is approved, and its deletion cancels the request', async ({
  server,
  owner,
}) => {
  const terms = { limitCredits: '0.0000001', thresholds: [100], onExceed: 'approval', enabled: true }
  await owner.post('/kovra/budgets', { scopeType: 'agent', scopeId: 'yan', ...terms })
  const lastRun = () => server.app.db.runs.by('employee', 'yan').at(-1)
  const { approval } = await cardAfter(server, owner, '写一句开场白')
  expect(lastRun()).toMatchObject({ status: 'failed', failureKind: 'budget-exceeded' })
  await owner.post(`${approval}/approve`, { credits: '50000' })
  await expect.poll(() => lastRun()?.status).toBe('completed')
  expect(lastRun()?.steps[0]?.text).toBe('写一句开场白')

  const all = (await owner.get<{ budgets: Budget[] }>('/kovra/budgets')).budgets
  expect(all.at(-1)?.effectiveLimitCredits).toBe('50000.0000001')
  const waiting = all.find(({ id }) => id === budgets.exceeded)?.pendingApprovalId
  await owner.delete(`/kovra/budgets/${budgets.exceeded}`)
  expect(await owner.get(`/kovra/approvals/${waiting}`)).toMatchObject({ status: 'cancelled' })
  const head = await server.signIn(people.kilnMaster.email)
  expect(await head.get('/kovra/budgets')).toMatchObject({ budgets: [{ id: budgets.near }], canManage: false })
})
