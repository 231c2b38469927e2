// What is done in one area shows in the others: each test acts through one route and reads through its neighbours'.
import { expect } from 'vitest'
import type { SeatUsage, UsageAttribution } from '@/core/api/billing/credits'
import type { PairingCode } from '@/core/api/computers/computers'
import { setComputerStatus } from './computers/computers'
import { redeemPairing } from './computers/pairing'
import type { ComputerReport } from './computers/records'
import { type Caller, companies, computers, conversations, departments, employees, knowledge } from './testing'
import { test } from './testing/fixture'

const COMPANY = `/admin/kovra/companies/${companies.songjian}`

/** Those of the paths whose answers hold the text. */
async function naming(caller: Caller, text: string, paths: string[]): Promise<string[]> {
  const answers = await Promise.all(paths.map((path) => caller.get(path)))
  return paths.filter((_, at) => JSON.stringify(answers[at]).includes(text))
}

const seatsUsed = async (owner: Caller) => (await owner.get<SeatUsage>('/kovra/admin/seats')).agents.used

test('a hire takes one seat, and stands in the chat, both consoles and the directory', async ({ owner, operator }) => {
  const before = await seatsUsed(owner)
  const { id } = await owner.post<{ id: string }>('/agents', { name: 'Ember', systemPrompt: 'Plans the firings.' })
  expect(await seatsUsed(owner)).toBe(before + 1)
  const own = ['/participants', `/kovra/agents/${id}/overview`, '/kovra/admin/employees']
  const operators = [COMPANY, '/admin/kovra/directory/employees']
  expect([await naming(owner, 'Ember', own), await naming(operator, 'Ember', operators)]).toEqual([own, operators])
})

test('an operator’s offboarding frees the seat and skips the routines; messages and usage stay', async ({
  owner,
  operator,
}) => {
  const traces = async () => [
    await owner.get(`/conversations/${conversations.withBookkeeper}/messages`),
    (await owner.get<UsageAttribution>('/kovra/usage/attribution?by=agent')).rows,
  ]
  const [seats, before] = [await seatsUsed(owner), await traces()]
  await operator.post(`/admin/kovra/employees/${employees.bookkeeper.id}/depart`)
  expect(await seatsUsed(owner)).toBe(seats - 1)
  expect(await owner.post('/calendar/events/ce-orders/run-now')).toMatchObject({ status: 'skipped' })
  expect(await traces()).toEqual(before)
})

test('more credits take a budget’s request and its alert off the to-do list', async ({ server, owner }) => {
  const request = server.app.db.approvals.all().find(({ kind, status }) => kind === 'budget' && status === 'pending')
  const waiting = () =>
    Promise.all([`${request?.id}`, '"scopeName":"窑房改造"'].map((text) => naming(owner, text, ['/kovra/todo'])))
  expect((await waiting()).flat()).toHaveLength(2)
  await owner.post(`/kovra/approvals/${request?.id}/approve`)
  expect((await waiting()).flat()).toEqual([])
})

test('a member hears that an employee has joined her department, and may call it', async ({ owner, member }) => {
  const agentId = employees.gated.id
  const call = () => member.post('/kovra/live/calls', { conversationId: conversations.memberWithGated, agentId })
  await expect(call()).rejects.toMatchObject({ status: 403 })
  const ear = await member.listen()
  await owner.put(`/kovra/org/employees/${agentId}`, { departmentId: departments.shop })
  await ear.heard('participants.roster_changed')
  expect(await call()).toMatchObject({ call: { agentId } })
})

test('both consoles list a computer that either has paired', async ({ server, owner, operator }) => {
  const codes = {
    'rack-a': await owner.post<PairingCode>('/computers', {}),
    'rack-b': await operator.post<PairingCode>(`${COMPANY}/pairing-codes`, { purpose: 'add', computerKind: 'local' }),
  }
  for (const [name, { code }] of Object.entries(codes)) {
    const report: ComputerReport = { name, os: 'linux', engines: [], daemonVersion: '1.0.9', supervised: false }
    server.write(() => redeemPairing(server.app, code, report))
    expect(await naming(owner, name, ['/computers'])).toHaveLength(1)
    expect(await naming(operator, name, [COMPANY])).toHaveLength(1)
  }
})

test('the to-do list and the operator’s alert agree on a computer that is offline', async ({
  server,
  owner,
  operator,
}) => {
  const name = '运营工作台'
  for (const status of ['offline', 'online'] as const) {
    server.write(() => setComputerStatus(server.app, { id: computers.desk }, status))
    const told = [
      await naming(owner, `"title":"${name}"`, ['/kovra/todo']),
      await naming(operator, name, ['/admin/kovra/directory/summary']),
    ]
    expect(told.flat()).toHaveLength(status === 'offline' ? 2 : 0)
  }
})

test('approved knowledge leaves the reviewer’s to-do list for the asset centre', async ({ owner }) => {
  const places = () => naming(owner, knowledge.inReview, ['/kovra/todo', '/kovra/assets/knowledge'])
  expect(await places()).toEqual(['/kovra/todo'])
  await owner.post(`/kovra/knowledge/items/${knowledge.inReview}/approve`)
  expect(await places()).toEqual(['/kovra/assets/knowledge'])
})

test('a project that its owner restricts leaves an outsider’s work lists and assets', async ({ owner, member }) => {
  const lists = ['/kovra/work', '/kovra/work-items', '/kovra/assets/knowledge', '/kovra/assets/task-history']
  expect(await naming(member, '窑房改造', lists)).toEqual(lists)
  await owner.put('/kovra/org/projects/p-kiln/visibility', { visibility: 'restricted' })
  expect(await naming(member, '窑房改造', lists)).toEqual([])
})
