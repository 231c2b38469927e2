import { afterEach, beforeEach, expect, test } from 'vitest'
import type { SignIn } from '@/core/api/account'
import type { ApiMessage } from '@/core/api/messages'
import { conversations, people, startTestServer, type TestServer } from './testing'

let server: TestServer
beforeEach(async () => {
  server = await startTestServer()
})
afterEach(() => server.stop())

test('road', async () => {
  const { email } = people.owner
  await server.anonymous.post('/kovra/auth/code/request', { email })
  const { token } = await server.anonymous.post<SignIn>('/kovra/auth/code/verify', {
    email,
    code: server.outbox()[0]?.code,
  })
  expect(token).toBeTruthy()
  const lin = await server.signIn(email)
  const ear = await lin.listen()
  const path = `/conversations/${conversations.withSteward}/messages`
  server.intercept('POST /conversations/:id/messages', { drop: 'after', times: 1 })
  await expect(lin.post(path, { body: '今天先做什么', clientId: 'a' })).rejects.toThrow()
  server.intercept('POST /conversations/:id/messages', { repeat: true, times: 1 })
  await lin.post(path, { body: '今天先做什么', clientId: 'a' })
  await expect.poll(async () => (await lin.get<ApiMessage[]>(path)).length).toBe(6)
  await server.restart()
  expect((await lin.get<ApiMessage[]>(path)).length).toBe(6)
  expect(ear.events.length).toBeGreaterThan(9)
})
