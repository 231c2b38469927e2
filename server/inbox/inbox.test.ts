import { expect } from 'vitest'
import type { ApprovalList } from '@/core/api/inbox/approvals'
import { toBudget } from '../billing/budgets'
import { UNITS_PER_YUAN } from '../billing/prices'
import { setComputerStatus } from '../computers/computers'
import { found } from '../http/refusal'
import { approvals, budgets, type Caller, companies, people } from '../testing'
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
