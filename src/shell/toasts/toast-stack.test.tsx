import { act, fireEvent, render, screen } from '@testing-library/react'
import { beforeEach, expect, test, vi } from 'vitest'
import type { RealtimeEvent } from '@/core/api/events'
import type { Conversation } from '@/core/chat/conversation'
import { useLocale } from '@/core/i18n'
import { useConversations } from '@/core/stores/conversations'
import { holdRequests } from '@/core/stores/held-server.fixture'
import { triggerChime } from './chime'
import { ToastStack } from './toast-stack'
import { messageNotice } from './toasts'
import './toast-cards'

vi.mock('./chime')
const server = holdRequests()

const list = (...rows: Partial<Conversation>[]) =>
  useConversations.setState({ list: rows.map((row) => ({ id: 'c', title: row.id, ...row }) as Conversation) })
const message = (conversationId: string, body: string, more = {}) =>
  ({
    type: 'message.new',
    conversationId,
    message: { id: `m-${body}`, authorId: 'bob', kind: 'text', body, ...more },
  }) as RealtimeEvent<'message.new'>
const reminder = (leadMinutes: number): RealtimeEvent => ({
  type: 'calendar.reminder',
  eventId: 'e',
  title: 'Tasting',
  occurrenceAt: '',
  leadMinutes,
  recipientUserIds: ['ann'],
})

const cards = () => screen.queryAllByRole('button').map((card) => card.textContent)
const wait = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms))
async function hear(...events: RealtimeEvent[]) {
  for (const event of events) await act(() => server.emit(event))
  await act(vi.dynamicImportSettled)
}

beforeEach(() => {
  useLocale.setState({ locale: 'en' })
  vi.spyOn(document, 'hasFocus').mockReturnValue(false)
  vi.mocked(triggerChime).mockClear()
  render(<ToastStack />)
})

test.each([
  ['a list that has not heard of it', { unread: 2 }, {}, 3],
  ['a list that counted it first', { unread: 3, lastMessageId: 'm-hi' }, {}, 3],
  ['a mute that ran out', { muted: true, mutedUntil: '2001-01-01' }, {}, 1],
  ['a mute that lasts', { muted: true, mutedUntil: '2999-01-01' }, {}, undefined],
  ['a conversation that is not listed', { id: 'other' }, {}, undefined],
  ['my own words', {}, { authorId: 'ann' }, undefined],
  ['a system row', {}, { kind: 'system' }, undefined],
  ['a tool call', {}, { kind: 'tool' }, undefined],
])('the unread count of a notice, if any, for %s', (_, row, more, unread) => {
  list(row)
  expect(messageNotice(message('c', 'hi', more))?.unreadCount).toBe(unread)
})

test('five cards at most, newest first; a burst keeps one card in its place and chimes once', async () => {
  const ids = ['1', '2', '3', '4', '5', '6']
  list(...ids.map((id) => ({ id })))
  await hear(...ids.map((id) => message(id, `**.${id}**`)), message('3', 'again'), message('3', ''))
  expect(cards()).toEqual(['bob6.6', 'bob5.5', 'bob4.4', 'bob3+2 more(empty message)', 'bob2.2'])
  expect(triggerChime).toHaveBeenCalledTimes(6)
})

test('a card lives 12 s from its last event, and waits under the pointer', async () => {
  list({ id: 'c' })
  await hear(message('c', 'one'))
  await wait(10_000)
  await hear(message('c', 'two'))
  await wait(11_000)
  fireEvent.pointerEnter(screen.getByRole('button'))
  await wait(60_000)
  fireEvent.pointerLeave(screen.getByRole('button'))
  await wait(700)
  expect(cards()).toHaveLength(1)
  await wait(100)
  expect(cards()).toEqual([])
})

test.each([
  [1, 'Starting now'],
  [59, 'Coming up in 59 min'],
  [90, 'Coming up in 2h'],
])('a reminder %i minutes ahead keeps its words when it is repeated', async (minutes, text) => {
  await hear(reminder(minutes), reminder(5))
  expect(cards()).toEqual([`TastingCalendar reminder+1 more${text}`])
})
