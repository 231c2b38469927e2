import { on, once } from 'node:events'
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect } from 'vitest'
import { WebSocket } from 'ws'
import type { WebLoginClientFrame } from '@/core/api/inbox/web-logins'
import { JOURNAL } from '../store/data-folder'
import { type Caller, conversations, people, type TestServer } from '../testing'
import { test } from '../testing/fixture'

async function askedFor(server: TestServer, caller: Caller, conversationId = conversations.care) {
  const before = server.app.db.webLogins.all().length
  await caller.post(`/conversations/${conversationId}/messages`, { body: '@mei 登录后台看看' })
  await expect.poll(() => server.app.db.webLogins.all().length).toBe(before + 1)
  return `/kovra/web-logins/${server.app.db.webLogins.all().at(-1)?.id}`
}

const ticketFor = async (caller: Caller, login: string) =>
  (await caller.post<{ path: string }>(`${login}/session`)).path

function connect(server: TestServer, path: string) {
  const socket = new WebSocket(server.url.replace('http', 'ws') + path)
  const frames = on(socket, 'message')
  async function next() {
    const frame = JSON.parse(String((await frames.next()).value[0]))
    return frame.t === 'page' ? JSON.parse(String((await frames.next()).value[0])) : frame
  }
  function answerTo(frame: WebLoginClientFrame) {
    socket.send(JSON.stringify(frame))
    return next()
  }
  return { socket, next, answerTo }
}

test('rules 1 to 3: one person signs in past a wrong password and a captcha, over two sockets', async ({
  server,
  owner,
  admin,
}) => {
  const elsewhere = await askedFor(server, owner, conversations.everyone)
  const login = await askedFor(server, owner)
  const [ticket, earlyTicket] = [await ticketFor(owner, login), await ticketFor(admin, login)]
  const first = connect(server, ticket)
  await first.next()
  const fill = (password: string) => first.answerTo({ t: 'fill', step: 1, values: { account: 'typed-name', password } })
  expect(await fill('wrong')).toMatchObject({ t: 'form', step: 1, error: expect.any(String) })
  expect(await fill('typed-secret')).toMatchObject({ t: 'form', step: 2 })
  expect(await fill('for an earlier step')).toMatchObject({ t: 'form', step: 2 })

  await expect(ticketFor(admin, login)).rejects.toMatchObject({ code: 'busy' })
  expect(await connect(server, earlyTicket).next()).toEqual({ t: 'ended', outcome: 'busy' })
  const second = connect(server, ticket)
  await once(first.socket, 'close')
  expect(await second.next()).toMatchObject({ step: 2 })
  const again = await second.answerTo({ t: 'fill', step: 2, values: { captcha: 'none' } })
  const captcha = />(\d{4})</.exec(decodeURIComponent(again.fields[0].image))?.[1] ?? ''
  expect(await second.answerTo({ t: 'fill', step: 2, values: { captcha } })).toEqual({
    t: 'ended',
    outcome: 'logged_in',
  })

  expect(await admin.get(login)).toMatchObject({ login: { status: 'done', finishedBy: people.owner.id } })
  expect(await admin.get(elsewhere)).toMatchObject({ login: { outcome: 'superseded' } })
  expect(readFileSync(join(server.dataDir, JOURNAL), 'utf8')).not.toMatch(/typed-(name|secret)/)
})

test('rule 4: a code is sent once a minute and must match; a QR code changes, goes and signs in', async ({
  server,
  owner,
}) => {
  const login = await askedFor(server, owner)
  const { next, answerTo } = connect(server, await ticketFor(owner, login))
  await next()
  const { step } = await answerTo({ t: 'switch', step: 1, to: 'sms' })
  const values = { phone: '13800000000' }
  expect(await answerTo({ t: 'send_code', step, values })).toEqual({ t: 'code_sent', step })
  expect(await answerTo({ t: 'send_code', step, values })).toMatchObject({ error: expect.any(String) })
  expect(await answerTo({ t: 'fill', step, values: { ...values, code: '0' } })).toMatchObject({ t: 'form', step })
  const code = server.outbox()[0]?.text ?? ''
  expect(await answerTo({ t: 'fill', step, values: { ...values, code } })).toMatchObject({ outcome: 'logged_in' })

  const scan = connect(server, await ticketFor(owner, await askedFor(server, owner)))
  await scan.next()
  await scan.answerTo({ t: 'switch', step: 1, to: 'qr' })
  expect([await scan.next(), await scan.next(), await scan.next()]).toEqual([
    { t: 'qr', step: 2, image: expect.any(String) },
    { t: 'qr', step: 2 },
    { t: 'ended', outcome: 'logged_in' },
  ])
})

test('an admin outside the chat sees a request only once asked, and leaving keeps it open', async ({
  server,
  admin,
  member,
}) => {
  const { id } = await member.post<{ id: string }>('/conversations/direct', { otherId: 'mei' })
  const login = await askedFor(server, member, id)
  await expect(admin.get(login)).rejects.toMatchObject({ status: 404 })
  await member.post(`${login}/ask-desktop`)
  const { socket, next } = connect(server, await ticketFor(admin, login))
  await next()
  expect(await member.get(login)).toMatchObject({ login: { status: 'active', canOpen: false } })
  socket.close()
  await expect.poll(() => member.get(login)).toMatchObject({ login: { status: 'pending', canOpen: true } })
})
