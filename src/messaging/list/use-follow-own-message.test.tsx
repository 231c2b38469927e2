import { act, renderHook } from '@testing-library/react'
import type { VirtualizerHandle } from 'virtua'
import { expect, test, vi } from 'vitest'
import type { Conversation } from '@/core/chat/conversation'
import { useSession } from '@/core/session/session'
import { useApp } from '@/core/stores/app'
import { useConversations } from '@/core/stores/conversations'
import { useFollowOwnMessage } from './use-follow-own-message'

test.each([
  ['my message lifts the open chat', 'me', 'c', true, 'cab', [0]],
  ['a colleague’s message lifts it', 'ann', 'c', true, 'cab', []],
  ['a chat above it goes away', 'me', 'c', false, 'ac', []],
  ['another chat rises', 'me', 'a', false, 'bac', []],
])('when %s, the list goes along: %j', (_, authorId, selectedId, sent, order, scrolledTo) => {
  useSession.setState({ user: { id: 'me', email: '', name: 'Me' } })
  useApp.getState().selectConversation(selectedId)
  const hear = (id: string) =>
    useConversations.setState({ list: [{ id: selectedId, lastMessage: { id, authorId } } as Conversation] })
  hear('m1')
  const scrollToIndex = vi.fn()
  const view = { current: { scrollToIndex } as unknown as VirtualizerHandle }
  const { rerender } = renderHook((keys: string) => useFollowOwnMessage(view, [...keys]), { initialProps: 'abc' })
  act(() => {
    if (sent) hear('m2')
    rerender(order)
  })
  expect(scrollToIndex.mock.calls.map(([index]) => index)).toEqual(scrolledTo)
})
