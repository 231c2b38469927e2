import { expect, test, vi } from 'vitest'
import type { ApiConversation } from '@/core/api/chat/conversations'
import type { RealtimeEvent } from '@/core/api/events'
import { companies, conversations, employees, people } from '../../server/testing'
import { goOffline, loadPage, ME, otherDevice, type Page, server, storedMessages, until } from './client'

const CHAT = conversations.care
const ELSEWHERE = conversations.withAdmin

function holdings(page: Page) {
  const { list, byId } = page.useWhispers.getState()
  return {
    messages: page.heldMessages(CHAT),
    conversations: page.useConversations.getState().list,
    people: Object.values(page.useParticipants.getState().byId).map(({ id, name, email }) => ({ id, name, email })),
    whispers: { list, pair: byId[conversations.privatePair] },
  }
}

/** What a second page, which heard no event, holds. */
async function expectSameAsFreshLoad(page: Page) {
  const settled = holdings(page)
  const fresh = await loadPage(CHAT)
  await fresh.useWhispers.getState().loadMessages(conversations.privatePair)
  expect(settled).toEqual(holdings(fresh))
}

test.each([
  ['in good order', () => {}],
  ['twice each', () => server.interceptEvents('*', { repeat: true })],
  ['while older answers are on their way', () => server.intercept(/^GET /, { delay: 400, times: 4 })],
])('after events that come %s, every store holds what a fresh load gives', async (_, disturb) => {
  const page = await loadPage(CHAT)
  await page.useWhispers.getState().loadMessages(conversations.privatePair)
  const admin = await server.signIn(people.admin.email)
  const root = server.say(CHAT, people.admin.id, `@${people.admin.id} root`)
  await until(() => expect(page.heldMessages(CHAT).at(-1)?.id).toBe(root.id))
  disturb()
  const olderAnswers = [
    page.useMessages.getState().reloadConversation(CHAT),
    page.useConversations.getState().reload(),
    page.useParticipants.getState().refresh(),
    page.useWhispers.getState().loadMessages(conversations.privatePair),
  ]

  const reply = await admin.post<{ id: string }>(`/conversations/${CHAT}/messages`, {
    body: 'reply',
    quotedMessageId: root.id,
  })
  await page.useMessages.getState().loadReplies(CHAT, root.id)
  await Promise.all([
    admin.post(`/messages/${root.id}/reactions`, { emoji: '👍' }),
    ...[1, 2, 3].map(() => page.toggleReactionOptimistic(root.id, '👍')),
    page.toggleReactionOptimistic(reply.id, '🔥'),
  ])
  await admin.patch('/kovra/me/profile', { name: 'Renamed' })
  await otherDevice.post(`/conversations/${CHAT}/topic`, { topic: 'A new topic' })
  server.say(conversations.privatePair, employees.steward.id, 'between us')
  for (const body of ['one', 'two']) server.say(ELSEWHERE, people.admin.id, body)
  await Promise.all(olderAnswers)

  await until(async () => {
    const listed = await otherDevice.get<ApiConversation[]>('/conversations')
    expect(listed.find(({ id }) => id === CHAT)?.unreadCount).toBe(0)
    expect(page.findConversation(ELSEWHERE)).toMatchObject({ title: 'Renamed', preview: 'Renamed: two' })
    expect(page.useWhispers.getState().list).toEqual(await otherDevice.get('/peek/agent-chats'))
  })
  await expectSameAsFreshLoad(page)
})

test('what changed during an outage, and on another device, is there afterwards', async () => {
  const page = await loadPage(CHAT)
  await page.useWhispers.getState().loadMessages(conversations.privatePair)
  page.ws.close()
  await otherDevice.post(`/conversations/${conversations.withKilnMaster}/read`, {})
  await otherDevice.post(`/conversations/${ELSEWHERE}/mute`, { mute: true, until: null })
  await otherDevice.post(`/messages/${page.heldMessages(CHAT).at(-1)?.id}/reactions`, { emoji: '🎯' })
  server.say(conversations.privatePair, employees.steward.id, 'between us')
  await page.ws.reconnect()
  await until(() => {
    const { messages, whispers } = holdings(page)
    expect(page.findConversation(ELSEWHERE)?.muted).toBe(true)
    expect(JSON.stringify([messages.at(-1), whispers.pair])).toMatch(/🎯.*between us/)
    expect(whispers.list[0]?.id).toBe(conversations.privatePair)
  })
  await expectSameAsFreshLoad(page)
})

test.each([
  ['stays open', false],
  ['is opened again afterwards', true],
])('an outage leaves no old message behind in a chat that %s', async (_, leaves) => {
  const chat = conversations.empty
  server.fill(chat, 300, (index) => ({ body: `old ${index}` }))
  const page = await loadPage(chat)
  for (const _older of [1, 2]) await page.useMessages.getState().loadOlder(chat)
  if (leaves) await page.open(CHAT)
  page.ws.close()
  await otherDevice.post(`/messages/${page.heldMessages(chat)[0]?.id}/reactions`, { emoji: '🎯' })
  server.say(chat, people.admin.id, 'missed')
  const greeted = new Promise((resolve) => page.ws.on(resolve))
  await page.ws.reconnect()
  await greeted
  if (leaves) await page.open(chat)
  const stored = await storedMessages(chat, 241)
  await until(() => expect(page.heldMessages(chat)).toEqual(stored.map(page.normalizeMessage)))
})

test('a chat that is selected behind another page stays unread', async () => {
  const page = await loadPage(CHAT)
  page.useApp.getState().setView('calendar')
  server.say(CHAT, people.admin.id, 'unseen')
  await until(() => expect(page.findConversation(CHAT)?.unread).toBe(1))
})

test.each([
  ['answers', {}],
  ['failures', { status: 500 }],
])('late %s of the last company show nowhere in the next', async (_, outcome) => {
  const page = await loadPage(CHAT)
  const when = (request: Request) => request.headers.get('x-company-id') === companies.songjian
  const late = server.intercept('*', { hold: true, when, ...outcome })
  const inFlight = [
    page.useMessages.getState().loadConversation(conversations.launch),
    page.useMessages.getState().reloadConversation(CHAT),
    page.useConversations.getState().reload(),
    page.useParticipants.getState().refresh(),
    page.useWhispers.getState().loadMessages(conversations.privatePair),
    page.toggleReactionOptimistic(page.heldMessages(CHAT)[0]?.id ?? '', '👍'),
    page.openDirectChat(people.photographer.id),
  ]
  await late.reached
  page.switchCompany(companies.banshan)
  await until(() =>
    expect(page.useConversations.getState().loaded && page.useParticipants.getState().loaded).toBe(true),
  )
  late.release()
  await Promise.all(inFlight)

  expect(page.useMessages.getState()).toEqual(page.useMessages.getInitialState())
  expect(page.useConversations.getState()).toMatchObject({ list: [{ id: conversations.thirdGroup }], loadError: null })
  expect(page.useParticipants.getState().byId[people.admin.id]).toBeUndefined()
  expect([page.useWhispers.getState().byId, page.useApp.getState().selectedConversationId]).toEqual([{}, null])
})

test('a conversation that is gone is deselected; any other failure can be tried again', async () => {
  const page = await loadPage('c-gone')
  expect(page.useApp.getState().selectedConversationId).toBeNull()
  const goOnline = await goOffline(page)
  await page.open(CHAT)
  expect(page.useMessages.getState().errors[CHAT]).toBeDefined()
  goOnline()
  await page.useMessages.getState().retryLoad(CHAT)
  expect(page.useMessages.getState()).toMatchObject({ loaded: new Set([CHAT]), loading: new Set() })
  expect(page.useMessages.getState().errors).toEqual({})
})

test('a burst of messages costs few requests, and fifty equal links one, even if it fails', async () => {
  const page = await loadPage(CHAT)
  const requestsBefore = server.requests.length
  for (let n = 1; n <= 200; n++) server.say(CHAT, people.admin.id, `burst ${n}`)
  await until(() => expect(page.heldMessages(CHAT).at(-1)?.body).toBe('burst 200'))
  expect(server.requests.length - requestsBefore).toBeLessThan(40)

  const failing = server.intercept('GET /og', { status: 500 })
  await Promise.all(Array.from({ length: 50 }, () => page.fetchLinkPreview('https://example.com/a')))
  expect([await page.fetchLinkPreview('https://example.com/a'), failing.hits]).toEqual([null, 1])
})

test('a call’s card follows the call, in the chat and in the list, and adds nothing to what is unread', async () => {
  const page = await loadPage(CHAT)
  page.useApp.getState().setView('calendar')
  const company = { companyId: companies.songjian, members: [ME] }
  const card = (state: string) =>
    JSON.stringify({ kind: 'live_call', liveCall: { id: 'call', state, connectedAt: 'x' } })
  const last = (await storedMessages(CHAT)).at(-1)
  const message = { id: 'card', conversationId: CHAT, authorId: people.admin.id, createdAt: new Date().toISOString() }
  const about = { conversationId: CHAT, messageId: message.id }
  const events: RealtimeEvent[] = [
    {
      type: 'message.new',
      ...about,
      message: { ...message, kind: 'system', body: card('active'), sequence: (last?.sequence ?? 0) + 1 },
    },
    { type: 'live_call.updated', ...about, body: 'no card' },
    { type: 'live_call.updated', ...about, body: card('ended') },
  ]
  for (const event of events) server.write(() => server.app.hub.emit(company, event))
  await until(() => expect(page.findConversation(CHAT)?.preview).toBe('Call · Ended'))
  expect([page.heldMessages(CHAT).at(-1)?.body, page.findConversation(CHAT)?.unread]).toEqual([
    card('ended'),
    undefined,
  ])
})

test('a refresh leaves the busy light on, and the records of everyone who isn’t busy as they are', async () => {
  const page = await loadPage()
  const held = page.useParticipants.getState().byId
  await page.useParticipants.getState().refresh()
  const { byId } = page.useParticipants.getState()
  expect(byId[employees.writer.id]?.status).toBe('working')
  expect(byId[people.admin.id]).toBe(held[people.admin.id])
})

test('a thin record of someone who is added keeps their full one, and a busy light that is not renewed goes out', async () => {
  const page = await loadPage()
  const { id, name, email } = people.admin
  const refresh = server.intercept('GET /participants', { hold: true })
  const thin = {
    id,
    name,
    kind: 'human',
    role: null,
    initial: 'Z',
    avatarBg: '',
    avatarUrl: null,
    status: 'working',
  } as const
  const company = { companyId: companies.songjian, members: [ME] }
  server.write(() => server.app.hub.emit(company, { type: 'participants.added', participant: thin }))
  await refresh.reached
  await until(() => expect(page.useParticipants.getState().byId[id]).toMatchObject({ email, status: 'working' }))

  vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 91_000)
  page.useParticipants.getState().expireStaleStatuses()
  expect(page.useParticipants.getState().byId[id]?.status).toBe('avail')
  refresh.release()
})
