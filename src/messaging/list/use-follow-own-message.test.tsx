import { renderHook } from '@testing-library/react'
import type { VirtualizerHandle } from 'virtua'
import { expect, test, vi } from 'vitest'
import type { Conversation } from '@/core/chat/conversation'
import { useSession } from '@/core/session/session'
import { useApp } from '@/core/stores/app'
import { useConversations } from '@/core/stores/conversations'
import { useFollowOwnMessage } from './use-follow-own-message'

test.each([
  ['my message lifts the open chat', 'me', 'c', 'cab', [0]],
  ['a colleague’s message lifts it', 'ann', 'c', 'cab', []],
  ['another chat rises', 'me', 'a', 'bac', []],
])('when %s, the list goes along: %j', (_, authorId, selectedId, order, scrolledTo) => {
  useSession.setState({ user: { id: 'me', email: '', name: 'Me' } })
  useApp.getState().selectConversation(selectedId)
  useConversations.setState({ list: [{ id: selectedId, lastMessage: { authorId } } as Conversation] })
  const scrollToIndex = vi.fn()
  const view = { current: { scrollToIndex } as unknown as VirtualizerHandle }
  const { rerender } = renderHook((keys: string) => useFollowOwnMessage(view, [...keys]), { initialProps: 'abc' })
  rerender(order)
  expect(scrollToIndex.mock.calls.map(([index]) => index)).toEqual(scrolledTo)
})
