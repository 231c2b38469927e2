// The rules are those at the top of src/core/chat/delivery.ts.
import { expect, test } from 'vitest'
import { companies, conversations, people } from '../../server/testing'
import type { AnswerTampering, EventTampering } from '../../server/testing/interceptor'
import { goOffline, keptOnDevice, loadPage, ME, otherDevice, type Page, server, storedMessages, until } from './client'

const CHAT = conversations.empty
const SEND = 'POST /conversations/:id/messages'

const bubbles = (page: Page) =>
  page.heldMessages(CHAT).map((message) => {
    const marks = (['pending', 'failed', 'unconfirmed'] as const).filter((mark) => message[mark])
    return [message.body, ...marks].join(' ')
  })

async function expectDelivered(page: Page, bodies: string[]) {
  await until(() => expect(bubbles(page)).toEqual(bodies))
  expect(page.heldMessages(CHAT)).toEqual((await storedMessages(CHAT)).map(page.normalizeMessage))
  expect(keptOnDevice()).not.toContain('clientId')
}

test.each<[string, AnswerTampering, EventTampering]>([
  ['the echo comes first', { hold: true }, {}],
  ['the answer comes first', {}, { hold: true }],
  ['the echo is lost', {}, { drop: true }],
  ['the answer is lost after the echo', { hold: true, drop: 'after' }, {}],
  ['request and echo repeat', { repeat: true }, { repeat: true }],
])('rules 1, 2, 4: one bubble under one key when %s', async (_, answer, echo) => {
  const page = await loadPage(CHAT)
  const tamperings = [server.intercept(SEND, answer), server.interceptEvents('message.new', echo)]
  const rows = new Set<string>()
  page.useMessages.subscribe(() => rows.add(page.heldMessages(CHAT).slice(0, 1).map(page.messageKey).join()))

  expect(await page.sendMessageOptimistic(CHAT, '\u200B one ')).toBe('sent')
  for (const tampering of tamperings) tampering.release()
  expect(await page.sendMessageOptimistic(CHAT, '\uFEFF\u200B ')).toBe('empty')
  expect(await page.sendMessageOptimistic(CHAT, 'two')).toBe('sent')
  await expectDelivered(page, ['one', 'two'])
  expect(rows.size).toBe(1)
})

test('rules 2, 4: with echo and answer both lost, a retry finds the message in its place', async () => {
  const page = await loadPage(CHAT)
  server.intercept(SEND, { drop: 'after', times: 1 })
  server.interceptEvents('message.new', { drop: true })
  expect(await page.sendMessageOptimistic(CHAT, 'one', null, null, 'temp-1')).toBe('unconfirmed')
  const later = server.say(CHAT, people.admin.id, 'later')
  page.useMessages.getState().applyEvent({ type: 'message.new', conversationId: CHAT, message: later })
  expect(bubbles(page)).toEqual(['later', 'one unconfirmed'])
  expect(await page.retrySend(CHAT, 'temp-1')).toBe('sent')
  await expectDelivered(page, ['one', 'later'])
})

test('rule 3: nothing passes a slow or an unconfirmed message, not even a reply to it', async () => {
  const page = await loadPage(CHAT)
  const slow = server.intercept(SEND, { hold: true, status: 503, times: 1 })
  const results = [
    page.sendMessageOptimistic(CHAT, 'one', null, null, 'temp-1'),
    page.sendMessageOptimistic(CHAT, 'two', null, 'temp-1'),
  ]
  await slow.reached
  slow.release()
  expect(await Promise.all(results)).toEqual(['unconfirmed', 'unconfirmed'])
  await page.sendMessageOptimistic(CHAT, 'three')
  await expectDelivered(page, ['one', 'two', 'three'])
})

test('rules 4, 5: a refused message holds nothing up, outlives a reload unsent, and can be dismissed', async () => {
  let page = await loadPage(CHAT)
  server.intercept(SEND, { status: 422, times: 1 })
  expect(await page.sendMessageOptimistic(CHAT, 'refused', null, null, 'temp-1')).toBe('failed')
  await page.sendMessageOptimistic(CHAT, 'next')
  page = await loadPage(CHAT)
  expect(bubbles(page)).toEqual(['next', 'refused failed'])
  page.removeLocalMessage(CHAT, 'temp-1')
  await expectDelivered(page, ['next'])
})

test('rules 2, 3, 5: what was written offline arrives once and in order after a reload and a restart', async () => {
  let page = await loadPage(CHAT)
  server.interceptEvents('message.new', { drop: true, userId: ME, times: 1 })
  server.intercept(SEND, { drop: 'after', times: 1 })
  await page.sendMessageOptimistic(CHAT, 'one')
  const goOnline = await goOffline(page)
  await page.sendMessageOptimistic(CHAT, 'two')
  expect(bubbles(page)).toEqual(['one unconfirmed', 'two unconfirmed'])
  page.ws.close()
  goOnline()

  page = await loadPage(CHAT)
  await expectDelivered(page, ['one', 'two'])
  await server.restart(() => page.sendMessageOptimistic(CHAT, 'three'))
  await expectDelivered(page, ['one', 'two', 'three'])
})

test('rules 5, 6: messages wait for their own company and their own person', async () => {
  const page = await loadPage(CHAT)
  const held = server.intercept(SEND, { hold: true, times: 1 })
  server.interceptEvents('message.new', { drop: true, userId: ME, times: 1 })
  const results = ['one', 'two'].map((text) => page.sendMessageOptimistic(CHAT, text))
  await held.reached
  page.switchCompany(companies.harbor)
  held.release()
  expect(await Promise.all(results)).toEqual(['unconfirmed', 'unconfirmed'])
  await until(() => expect(page.ws.isOpen()).toBe(true))
  expect([bubbles(page), held.hits]).toEqual([[], 1])

  page.useSession.getState().clear('expired')
  await page.signIn(people.owner.email)
  await expectDelivered(page, ['one', 'two'])

  server.intercept(SEND, { status: 503, times: 1 })
  await page.sendMessageOptimistic(CHAT, 'private')
  page.useSession.getState().clear('expired')
  await page.signIn(people.admin.email)
  expect(keptOnDevice()).not.toContain('private')
  expect(await storedMessages(CHAT)).toHaveLength(2)

  localStorage.setItem('kovra.outbox:temp-3', 'of somebody else, who is signed in in another tab')
  page.switchCompany(companies.harbor)
  expect(keptOnDevice()).toContain('somebody else')
})

test('rule 7: 200 missed messages come in one step, and what was held stays the same', async () => {
  server.fill(CHAT, 100, (index) => ({ body: `old ${index}` }))
  const page = await loadPage(CHAT)
  const before = page.heldMessages(CHAT)
  const lengths = new Set<number>()
  page.useMessages.subscribe(() => lengths.add(page.heldMessages(CHAT).length))
  const goOnline = await goOffline(page)
  server.fill(CHAT, 200, (index) => ({ body: `missed ${index}` }))
  goOnline()

  await until(() => expect(page.heldMessages(CHAT).length).toBeGreaterThan(80))
  expect(page.heldMessages(CHAT)).toEqual((await storedMessages(CHAT, 280)).map(page.normalizeMessage))
  expect(before.every((message, index) => message === page.heldMessages(CHAT)[index])).toBe(true)
  expect([...lengths]).toEqual([80, 280])
  await until(() => expect(page.findConversation(CHAT)?.preview).toContain('missed 199'))
  expect(page.findConversation(CHAT)?.unread).toBeUndefined()
})

/** Returns every list that was held with a hole in it, by the numbers on both sides. */
function watchForHoles(page: Page): string[] {
  const holes: string[] = []
  page.useMessages.subscribe(() => {
    const run = page.heldMessages(CHAT).flatMap((message) => page.storedSequenceOf(message) ?? [])
    const index = run.findIndex((sequence, index) => sequence !== (run[0] ?? 0) + index)
    if (index >= 0) holes.push(`${run[index - 1]}, ${run[index]}`)
  })
  return holes
}

test.each(['before', 'while', 'after'])(
  'rule 8: an old message that is announced again %s the chat loads hides no history',
  async (when) => {
    const send = () => otherDevice.post(`/conversations/${CHAT}/messages`, { body: 'late', clientId: 'temp-late' })
    await send()
    server.fill(CHAT, 200, (index) => ({ body: `since ${index}` }))
    const page = await loadPage()
    const holes = watchForHoles(page)
    const sendAgain = () => Promise.all([new Promise((heard) => page.onEvent('message.new', heard)), send()])

    if (when === 'before') await sendAgain()
    const firstPage = server.intercept('GET /conversations/:id/messages', { hold: true })
    const opened = page.open(CHAT)
    await firstPage.reached
    if (when === 'while') await sendAgain()
    firstPage.release()
    await opened
    if (when === 'after') await sendAgain()

    expect(page.heldMessages(CHAT)).toHaveLength(80)
    while (page.useMessages.getState().hasMoreOlder[CHAT]) await page.useMessages.getState().loadOlder(CHAT)
    expect([page.heldMessages(CHAT).length, holes]).toEqual([201, []])
  },
)

test('rules 1, 4, 8: answers and events from far behind and far ahead leave no hole', async () => {
  let page = await loadPage(CHAT)
  const mute = server.interceptEvents('message.new', { drop: true })
  server.intercept(SEND, { drop: 'after', times: 1 })
  await page.sendMessageOptimistic(CHAT, 'behind')
  server.fill(CHAT, 200, (index) => ({ body: `since ${index}` }))
  const lateAnswer = server.intercept(SEND, { hold: true })
  page = await loadPage(CHAT)
  const holes = watchForHoles(page)
  lateAnswer.release()
  await until(() => expect(bubbles(page).at(-1)).toBe('since 199'))

  server.say(CHAT, people.admin.id, 'missed')
  const closing = server.intercept('GET /conversations/:id/messages', { hold: true })
  expect(await page.sendMessageOptimistic(CHAT, 'ahead')).toBe('sent')
  await closing.reached
  mute.release()
  const newer = server.say(CHAT, people.admin.id, 'newer than the page')
  page.useMessages.getState().applyEvent({ type: 'message.new', conversationId: CHAT, message: newer })
  expect(bubbles(page).slice(-2)).toEqual(['since 199', 'ahead'])
  closing.release()
  await until(() => expect(bubbles(page).slice(-4)).toEqual(['since 199', 'missed', 'ahead', 'newer than the page']))
  expect([holes, keptOnDevice().includes('clientId')]).toEqual([[], false])
})

test('rule 8: a chat that was empty when it was read finds the first messages that it missed', async () => {
  const page = await loadPage(CHAT)
  const mute = server.interceptEvents('message.new', { drop: true })
  server.say(CHAT, people.admin.id, 'missed')
  mute.release()
  server.say(CHAT, people.admin.id, 'heard')
  await until(() => expect(bubbles(page)).toEqual(['missed', 'heard']))
})
