import { expect } from 'vitest'
import type { WechatEmployeeGrantState } from '@/core/api/channels/wechat'
import type { TodoList } from '@/core/api/inbox/todo'
import { type Caller, computers, employees, type TestServer } from '../testing'
import { test } from '../testing/fixture'
import type { WechatReport } from './records'

const stateOf = (caller: Caller) => caller.get<WechatEmployeeGrantState>(`/kovra/wechat/employees/${employees.care.id}`)
const bind = (caller: Caller, accountRef: string) =>
  caller.post('/kovra/wechat/instances', { computerId: computers.dedicated, accountRef, label: '微信' })
const report = (server: TestServer, change: Partial<WechatReport>) =>
  server.write(() => server.app.db.wechatReports.update({ id: computers.dedicated }, change))

test('grants survive a new check of their account, but never pass to another account', async ({ server, admin }) => {
  await bind(admin, 'songjian_care')
  const { instanceId, granted, operations, chatRefs } = await stateOf(admin)
  const grantAgain = () =>
    admin.put(`/kovra/wechat/instances/${instanceId}/grants/${employees.care.id}`, { operations, chatRefs })
  expect(granted).toBe(true)

  report(server, { accountRef: 'private' })
  expect(await stateOf(admin)).toMatchObject({ ready: false, chats: [] })
  await expect(bind(admin, 'songjian_care')).rejects.toMatchObject({ status: 409 })
  await expect(grantAgain()).rejects.toMatchObject({ status: 409 })

  await bind(admin, 'private')
  expect(await stateOf(admin)).toMatchObject({ ready: true, granted: false, chatRefs: [] })
  await expect(grantAgain()).rejects.toMatchObject({ status: 404 })
})

test('a granted account that has quit or signed out is on the to-do list of those in charge', async ({
  server,
  owner,
  member,
}) => {
  const attention = async (caller: Caller) =>
    (await caller.get<TodoList>('/kovra/todo')).items.filter(({ kind }) => kind === 'wechat_attention')
  expect(await attention(owner)).toEqual([])
  report(server, { running: false })
  expect(await attention(owner)).toMatchObject([{ ref: { reason: 'not_running', employees: employees.care.name } }])
  expect(await attention(member)).toEqual([])
  report(server, { running: true, accountRef: null })
  expect(await attention(owner)).toMatchObject([{ ref: { reason: 'login_required' } }])
  report(server, { accountRef: 'songjian_care' })
  expect(await attention(owner)).toEqual([])
})
