import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { api } from '../api'
import type { ApiMessage } from '../api/chat/messages'
import { normalizeMessage } from '../chat/message'
import { MESSAGE_PAGE_SIZE } from '../chat/message-pages'
import { toggleReactionOptimistic } from '../chat/toggle-reaction'
import { useSession } from '../session/session'
import { useApp } from './app'
import { FIRST_ITEM_INDEX_BASE, heldMessages, selectConversationMessages, useMessages } from './messages'

const store = useMessages.getState
const { applyEvent } = store()
const shown = () => selectConversationMessages(store(), 'c')

function message(sequence: number): ApiMessage {
  const createdAt = '2026-03-10T08:00:00.000Z'
  return {
    id: `m${sequence}`,
    conversationId: 'c',
    authorId: 'ann',
    kind: 'text',
    body: `${sequence}`,
    createdAt,
    sequence,
  }
}
const upTo = (count: number) => Array.from({ length: count }, (_, index) => message(index + 1))

function serve(all: ApiMessage[]) {
  return vi
    .spyOn(api, 'getMessages')
    .mockImplementation(async (_, { before = all.length + 1 } = {}) =>
      all.slice(0, before - 1).slice(-MESSAGE_PAGE_SIZE),
    )
}

beforeEach(() => {
  useSession.getState().clear()
  useSession.setState({ user: { id: 'me', email: '', name: 'Me' } })
  useApp.getState().selectConversation('c')
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

test('among 10,000 messages an event replaces only what it is about', () => {
  const before = upTo(10_000).map(normalizeMessage)
  useMessages.setState({ byConvo: { c: before } })
  const reactions = [{ emoji: '👍', count: 1, users: ['me'] }]
  applyEvent({ type: 'message.reactions', conversationId: 'c', messageId: 'm7', reactions })
  applyEvent({ type: 'message.new', conversationId: 'c', message: { ...message(10_001), quotedMessageId: 'm9' } })
  applyEvent({ type: 'message.new', conversationId: 'c', message: { ...message(10_001), quotedMessageId: 'm9' } })
  applyEvent({ type: 'message.new', conversationId: 'c', message: message(20) })
  expect(shown().filter((each, index) => each !== before[index])).toMatchObject([
    { id: 'm7', reactions: [{ mine: true }] },
    { id: 'm9', replyCount: 1 },
    { id: 'm10001' },
  ])
})

test('a streamed text touches no stored list, replaces the typing line and gives way to its message', () => {
  applyEvent({ type: 'message.new', conversationId: 'c', message: message(1) })
  applyEvent({ type: 'typing', conversationId: 'c', agentId: 'ann', activityLabel: 'reading' })
  const { byConvo } = store()
  const piece = { type: 'message.delta', conversationId: 'c', messageId: 'm2', authorId: 'ann', sequence: 2 } as const
  applyEvent({ ...piece, delta: 'Hel' })
  applyEvent({ ...piece, delta: 'lo' })
  expect(store().byConvo).toBe(byConvo)
  expect(shown()).toBe(shown())
  expect([shown()[1]?.body, store().typing, store().typingActivity]).toEqual(['Hello', {}, {}])
  applyEvent({ type: 'message.new', conversationId: 'c', message: message(2) })
  expect([shown().map(({ body }) => body), store().streaming]).toEqual([['1', '2'], {}])
})

test('the first words ever written in a chat show at once, but never pass for a history that is still loading', async () => {
  serve([])
  const say = () =>
    applyEvent({
      type: 'message.delta',
      conversationId: 'c',
      messageId: 'm1',
      authorId: 'ann',
      sequence: 1,
      delta: 'Hi',
    })
  say()
  expect(shown()).toEqual([])
  await store().loadConversation('c')
  expect(shown()).toMatchObject([{ body: 'Hi', streaming: true }])
  expect(shown()).toBe(shown())
})

test('typing lapses 45 s after its last signal', () => {
  vi.useFakeTimers()
  for (const agentId of ['ann', 'bob', 'ann']) {
    applyEvent({ type: 'typing', conversationId: 'c', agentId })
    vi.advanceTimersByTime(20_000)
  }
  expect(store().typing.c).toEqual(['bob', 'ann'])
  vi.advanceTimersByTime(5000)
  expect(store().typing.c).toEqual(['ann'])
})

test('older pages lower the first index, and a conversation left long ago keeps one page', async () => {
  serve(upTo(300))
  await store().loadConversation('c')
  while (store().hasMoreOlder.c) await Promise.all([store().loadOlder('c'), store().loadOlder('c')])
  expect([shown().length, store().firstItemIndex.c]).toEqual([300, FIRST_ITEM_INDEX_BASE - 220])
  useApp.getState().selectConversation('d')
  for (const other of 'defgh') await store().loadConversation(other)
  expect([shown().length, store().firstItemIndex.c, store().hasMoreOlder.c]).toEqual([80, FIRST_ITEM_INDEX_BASE, true])
})

test('one older page comes by itself after failures, for a reader who waits at the top', async () => {
  vi.useFakeTimers()
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  const getMessages = serve(upTo(300))
  await store().loadConversation('c')
  for (const _ of ['near the top', 'at the top']) {
    getMessages.mockRejectedValueOnce(new TypeError('offline'))
    await store().loadOlder('c')
  }
  await vi.runAllTimersAsync()
  expect(shown()).toHaveLength(160)
})

test('an answer from when the chat was empty hides no history of one that has been written in since', async () => {
  serve([])
  const opening = store().loadConversation('c')
  applyEvent({ type: 'message.new', conversationId: 'c', message: message(5) })
  await opening
  expect(store().hasMoreOlder.c).toBe(true)
})

test('rule 7: a message that skips a number brings the missing ones, even if the first try fails', async () => {
  vi.useFakeTimers()
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  const all = upTo(3)
  const getMessages = serve(all)
  await store().loadConversation('c')
  all.push(message(4), message(5))
  getMessages.mockRejectedValueOnce(new TypeError('offline'))
  applyEvent({ type: 'message.new', conversationId: 'c', message: message(5) })
  await vi.runAllTimersAsync()
  expect(shown().map(({ sequence }) => sequence)).toEqual([1, 2, 3, 4, 5])
})

test.each(['before', 'after'])(
  'rule 8: a message heard %s a failed first load does not pass for the whole chat',
  async (when) => {
    vi.useFakeTimers()
    vi.spyOn(console, 'warn').mockImplementation(() => {})
    serve(upTo(3)).mockRejectedValueOnce(new TypeError('offline'))
    const hear = () => applyEvent({ type: 'message.new', conversationId: 'c', message: message(3) })
    if (when === 'before') hear()
    await store().loadConversation('c')
    if (when === 'after') hear()
    await vi.runAllTimersAsync()
    expect([shown().map(({ sequence }) => sequence), store().errors]).toEqual([[1, 2, 3], {}])
  },
)

test('two taps that both fail leave the reactions as they were', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  vi.spyOn(api, 'toggleReaction').mockRejectedValue(new TypeError('offline'))
  applyEvent({
    type: 'message.new',
    conversationId: 'c',
    message: { ...message(1), reactions: [{ emoji: '👍', count: 1, users: ['ann'] }] },
  })
  const before = heldMessages('c')
  const taps = [toggleReactionOptimistic('m1', '👍'), toggleReactionOptimistic('m1', '🔥')]
  expect(shown()[0]?.reactions?.map(({ count }) => count)).toEqual([2, 1])
  await Promise.all(taps)
  expect(shown()).toEqual(before)
})
