import { type RefObject, useLayoutEffect, useRef } from 'react'
import type { VirtualizerHandle } from 'virtua'
import { getUserId } from '@/core/session/session'
import { useApp } from '@/core/stores/app'
import { useConversation } from '@/core/stores/conversations'

/** Whoever writes in a chat far down the list would lose it: it moves to the top. The list goes along with it. */
export function useFollowOwnMessage(view: RefObject<VirtualizerHandle | null>, keys: readonly string[]): void {
  const selectedId = useApp((app) => app.selectedConversationId)
  const { id: messageId, authorId } = useConversation(selectedId)?.lastMessage ?? {}
  const index = keys.indexOf(selectedId ?? '')
  const before = useRef({ selectedId, messageId, index })
  useLayoutEffect(() => {
    const was = before.current
    before.current = { selectedId, messageId, index }
    const isSent = was.selectedId === selectedId && was.messageId !== messageId && authorId === getUserId()
    if (isSent && index >= 0 && index < was.index) view.current?.scrollToIndex(index, { align: 'nearest' })
  }, [view, selectedId, messageId, authorId, index])
}
