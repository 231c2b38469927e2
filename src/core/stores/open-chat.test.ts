// @vitest-environment happy-dom
import { act, renderHook, waitFor } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { api } from '../api'
import type { ApiMessage } from '../api/chat/messages'
import { normalizeConversation } from '../chat/conversation'
import { sendMessageOptimistic } from '../chat/delivery'
import { useThread } from '../chat/thread'
import { useSession } from '../session/session'
import { useApp } from './app'
import { findConversation, useConversations } from './conversations'
import { useOpenConversationUpkeep } from './conversations-sync'
import { heldMessages, useMessages } from './messages'

const createdAt = '2026-03-10T08:00:00.000Z'
const root: ApiMessage = {
  id: 'root',
  conversationId: 'c',
  authorId: 'ann',
  kind: 'text',
  body: '?',
  createdAt,
  sequence: 1,
}

useSession.setState({ user: { id: 'me', email: '', name: 'Me' } })
vi.spyOn(api, 'getMessages').mockResolvedValue([root])

test('a selected chat is loaded once it is listed, and read only once its window is in front', async () => {
  const markRead = vi.spyOn(api, 'markRead').mockResolvedValue({})
  const hasFocus = vi.spyOn(document, 'hasFocus').mockReturnValue(false)
  useApp.getState().selectConversation('c')
  const { unmount } = renderHook(useOpenConversationUpkeep)
  expect(api.getMessages).not.toHaveBeenCalled()

  const row = { id: 'c', title: '', members: [], pinned: false, muted: false, unreadCount: 2, updatedAt: createdAt }
  act(() => useConversations.setState({ list: [normalizeConversation({ ...row, kind: 'group' })] }))
  await waitFor(() => expect(heldMessages('c')).toHaveLength(1))
  expect([findConversation('c')?.unread, markRead.mock.calls]).toEqual([2, []])

  hasFocus.mockReturnValue(true)
  act(() => void window.dispatchEvent(new Event('focus')))
  expect([findConversation('c')?.unread, markRead.mock.calls]).toEqual([undefined, [['c']]])
  unmount()
})

test('rule 1: a reply that the thread fetched before its answer came stands once, with its own reactions', async () => {
  await useMessages.getState().loadConversation('c')
  const reactions = [{ emoji: '👍', count: 1, users: ['me'] }]
  const stored = {
    ...root,
    id: 'reply',
    authorId: 'me',
    sequence: 2,
    clientId: 'temp-1',
    quotedMessageId: 'root',
    reactions,
  }
  vi.spyOn(api, 'sendMessage').mockReturnValue(new Promise(() => {}))
  vi.spyOn(api, 'getReplies').mockResolvedValue([stored])
  const sent = sendMessageOptimistic('c', '!', null, 'root', 'temp-1')

  const { result } = renderHook(() => useThread('c', 'root'))
  expect(result.current.replies).toMatchObject([{ pending: true }])
  await waitFor(() => expect(result.current.loading).toBe(false))
  expect(result.current).toMatchObject({
    root: { replyCount: 1 },
    replies: [{ id: 'reply', reactions: [{ mine: true }] }],
  })
  expect(await sent).toBe('sent')
})
