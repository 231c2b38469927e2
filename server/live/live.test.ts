import { once } from 'node:events'
import { expect, vi } from 'vitest'
import { WebSocket } from 'ws'
import type { CompanyWallet } from '@/core/api/billing/credits'
import type { ServerMessage } from '@/core/api/live/call-wire'
import type { ConveneEntry, ConveneSession } from '@/core/api/live/convene'
import type { CallRecord, CallTicket, CallTranscriptTurn } from '@/core/api/live/live-calls'
import { charge } from '../billing/ledger'
import { metered } from '../billing/prices'
import { found } from '../http/refusal'
import { calls, conversations, employees, type SignedIn, type TestServer, voices } from '../testing'
import { test } from '../testing/fixture'
import { DAY, fromNow, MINUTE, SECOND } from '../time'
import { checkCalls } from './limits'
import { linesOf } from './lines'

const STEWARD = { conversationId: conversations.withSteward, agentId: employees.steward.id }
const eventually = <Value>(check: () => Value) => vi.waitFor(check, { timeout: 10_000, interval: 10 })
const frame = (level: number) => Buffer.concat([Buffer.of(0), Buffer.from(new Int16Array(1600).fill(level).buffer)])

function connect(server: TestServer, callId: string, { ticket, wsPath }: CallTicket) {
  const socket = new WebSocket(`${server.url.replace('http', 'ws')}${wsPath}?call=${callId}&ticket=${ticket}`)
  const frames: (ServerMessage | Buffer)[] = []
  socket.on('message', (data: Buffer, isBinary) => frames.push(isBinary ? data : JSON.parse(String(data))))
  return {
    socket,
    frames,
    closed: once(socket, 'close').then(([code]) => code),
    send: (message: object) => socket.send(JSON.stringify(message)),
    hear: (wanted: object) =>
      eventually(() => {
        const match = frames.find((each) => expect.objectContaining(wanted).asymmetricMatch(each))
        return (match as never as { id: string; connection: string }) ?? expect.fail(JSON.stringify(wanted))
      }),
  }
}

async function dial(server: TestServer, person: SignedIn) {
  const { call, ...ticket } = await person.post<CallTicket & { call: CallRecord }>('/kovra/live/calls', STEWARD)
  const line = connect(server, call.id, ticket)
  await line.hear({ type: 'ready' })
  const path = `/kovra/live/calls/${call.id}`
  return { ...line, id: call.id, ticket, path, record: async () => (await person.get<{ call: CallRecord }>(path)).call }
}

test('a call is spoken, interrupted, handed a task, billed once and summed up', async ({ server, owner }) => {
  const line = await dial(server, owner)
  for (const level of [...Array(3).fill(2000), ...Array(7).fill(0)]) line.socket.send(frame(level))
  await line.hear({ type: 'utterance', status: 'interrupted' })
  await line.hear({ type: 'activity', state: 'done' })
  line.send({ type: 'text', text: 'offer' })
  const { id } = await line.hear({ type: 'handoff', state: 'proposed' })
  for (const _ of ['press', 'again']) line.send({ type: 'handoff', id, action: 'confirm' })
  await line.hear({ type: 'error', code: 'handoff_stale' })
  await line.hear({ type: 'handoff', state: 'done', result: expect.anything() })
  expect(server.app.db.workItems.all().filter(({ source }) => source?.id === line.id)).toHaveLength(1)
  for (const [index, each] of line.frames.entries())
    if (each instanceof Buffer) expect(line.frames[index - 1]).toMatchObject({ type: 'audio', bytes: each.length })

  server.write(() => server.app.db.liveCalls.update(line, { connectedAt: fromNow(-2 * MINUTE) }))
  const booked = server.app.db.usage.all().length
  const balance = async () =>
    Number((await owner.get<{ wallet: CompanyWallet }>('/kovra/wallet')).wallet.balanceCredits)
  const before = await balance()
  line.send({ type: 'end' })
  const { call } = await owner.post<{ call: CallRecord }>(`${line.path}/end`, {})
  expect(await line.closed).toBe(4003)
  expect(server.app.db.usage.all().slice(booked)).toMatchObject([{ kind: 'live_call', rule: 'billed' }])
  expect(Number(call.billing?.credits)).toBeGreaterThanOrEqual(150)
  expect(before - (await balance())).toBeCloseTo(Number(call.billing?.credits))
  await expect.poll(line.record).toMatchObject({ summary: { status: 'ready', commitments: [{ who: 'agent' }] } })
  const { turns } = await owner.get<{ turns: CallTranscriptTurn[] }>(`${line.path}/transcript?afterSeq=1&limit=1`)
  expect(turns).toMatchObject([{ seq: 2, speaker: 'user', kind: 'speech' }])
})

test('one client holds a call: it comes back as itself, and another takes it over', async ({ server, owner }) => {
  const first = await dial(server, owner)
  const { connection } = await first.hear({ type: 'hello' })
  const join = async (body: object) => connect(server, first.id, await owner.post(`${first.path}/ticket`, body))
  expect(await connect(server, first.id, first.ticket).closed).toBe(4004)
  await expect(owner.post('/kovra/live/calls', STEWARD)).rejects.toMatchObject({ code: 'caller_busy' })

  const back = await join({ connection })
  await back.hear({ type: 'hello', resumed: true, connection })
  const other = await join({})
  expect(await back.closed).toBe(4001)
  for (const action of ['ticket', 'end'])
    await expect(owner.post(`${first.path}/${action}`, { connection })).rejects.toMatchObject({ code: 'replaced' })
  await other.hear({ type: 'hello' })
  other.socket.send(Buffer.of(9))
  expect(await other.closed).toBe(4008)
})

test('a word typed while it rings does not keep the employee from picking up', async ({ server, owner }) => {
  server.app.settings.pace = 0.2
  const { call, ...ticket } = await owner.post<CallTicket & { call: CallRecord }>('/kovra/live/calls', STEWARD)
  const line = connect(server, call.id, ticket)
  await once(line.socket, 'open')
  line.send({ type: 'text', text: 'think' })
  await line.hear({ type: 'ready' })
})

test.for([
  ['client_gone', 'ended', (server: TestServer) => checkCalls(server.app, Date.now() + 46 * SECOND)],
  ['server_restart', 'failed', (server: TestServer) => server.restart()],
  [
    'idle',
    'ended',
    ({ app }: TestServer) => {
      for (const line of linesOf(app).values()) line.heardAt += DAY
      for (const minutes of [2, 5]) checkCalls(app, Date.now() + minutes * MINUTE + SECOND * minutes)
    },
  ],
] as const)('a call ends by itself: %s', async ([endReason, state, cause], { server, owner }) => {
  const line = await dial(server, owner)
  await cause(server)
  expect(await line.record()).toMatchObject({ state, endReason, online: false })
  expect(await owner.get('/kovra/live/calls/mine')).toEqual({ call: null })
})

test('an empty wallet ends the call and refuses the next', async ({ server, owner }) => {
  const line = await dial(server, owner)
  server.write(() => charge(server.app, { companyId: owner.companyId, ...metered('phone_call', 900 * DAY) }))
  checkCalls(server.app, Date.now() + SECOND)
  expect(await line.record()).toMatchObject({ endReason: 'balance_exhausted' })
  await expect(owner.post('/kovra/live/calls', STEWARD)).rejects.toMatchObject({ code: 'insufficient_credits' })
})

test('a company whose minutes are not billed talks for nothing, also with an empty wallet', async ({
  server,
  owner,
}) => {
  const { app } = server
  const company = found(app.db.companies.get(owner.companyId), 'Company')
  const flagOverrides = { ...company.flagOverrides, kovra_live_call_billing: false }
  server.write(() => {
    app.db.companies.update(company, { flagOverrides })
    charge(app, { companyId: company.id, ...metered('phone_call', 900 * DAY) })
  })
  const line = await dial(server, owner)
  server.write(() => app.db.liveCalls.update(line, { connectedAt: fromNow(-2 * MINUTE) }))
  checkCalls(app, Date.now() + SECOND)
  const booked = app.db.usage.all().length
  const { call } = await owner.post<{ call: CallRecord }>(`${line.path}/end`, {})
  expect(call).toMatchObject({ state: 'ended', endReason: 'hangup' })
  expect(call.billing).toBeUndefined()
  expect(app.db.usage.all()).toHaveLength(booked)
})

test('who may call, read and choose a voice', async ({ owner, member }) => {
  const dialling = (conversationId: string, { id }: { id: string }, scene?: string) =>
    ['/kovra/live/calls', { conversationId, agentId: id, scene }] as const
  const voiceOf = ({ id }: { id: string }) => `/kovra/agents/${id}/live-voice`
  const refusals = [
    [() => owner.post(...dialling(conversations.withBookkeeper, employees.bookkeeper)), { code: 'agent_busy' }],
    [() => owner.post(...dialling(conversations.withAdmin, employees.writer)), { code: 'not_one_to_one' }],
    [() => owner.post(...dialling(conversations.withWriter, employees.writer, 'x')), { code: 'scene_unavailable' }],
    [() => member.post(...dialling(conversations.memberWithGated, employees.gated)), { status: 403 }],
    [() => member.get(`/kovra/live/calls/${calls.past}/transcript`), { status: 404 }],
    [() => owner.post(`/kovra/live/calls/${calls.open}/end`, {}), { status: 404 }],
    [() => member.put(voiceOf(employees.writer), { voiceId: null }), { status: 403 }],
    [() => owner.put(voiceOf(employees.bookkeeper), { voiceId: voices.warm }), { code: 'locked' }],
    [() => owner.put(voiceOf(employees.writer), { voiceId: voices.disabled }), { status: 400 }],
  ] as const
  for (const [request, refusal] of refusals) await expect(request()).rejects.toMatchObject(refusal)

  await owner.put(voiceOf(employees.writer), { voiceId: voices.withoutSample })
  expect(await member.get(voiceOf(employees.writer))).toMatchObject({ voice: { id: voices.withoutSample } })
  expect(await (await member.request('GET', `/kovra/live-voices/${voices.warm}/sample`)).text()).toMatch(/^RIFF/)
})

test('each speaks once in a convene, and its decision also stands in the chat', async ({ server, owner }) => {
  const path = `/conversations/${conversations.care}/convene`
  const { id } = await owner.post<ConveneSession>(path, { topic: 'Returns' })
  await expect.poll(() => owner.get(path), { timeout: 10_000 }).toBeNull()
  const entries = await owner.get<ConveneEntry[]>(`/convene/${id}/transcript`)
  expect(entries.map(({ kind }) => kind)).toEqual(['speech', 'speech', 'decision'])
  expect(server.app.db.messages.by('conversation', conversations.care).at(-1)?.body).toContain(entries.at(-1)?.body)
})
