import { type RefObject, useLayoutEffect, useRef } from 'react'
import type { VirtualizerHandle } from 'virtua'
import { getUserId } from '@/core/session/session'
import { useApp } from '@/core/stores/app'
import { findConversation } from '@/core/stores/conversations'

/** Whoever writes in a chat far down the list would lose it: it moves to the top. The list goes along with it. */
export function useFollowOwnMessage(view: RefObject<VirtualizerHandle | null>, keys: readonly string[]): void {
  const selectedId = useApp((app) => app.selectedConversationId)
  const index = keys.indexOf(selectedId ?? '')
  const before = useRef({ selectedId, index })
  useLayoutEffect(() => {
    const hasRisen = before.current.selectedId === selectedId && index >= 0 && index < before.current.index
    before.current = { selectedId, index }
    if (hasRisen && findConversation(selectedId)?.lastMessage?.authorId === getUserId())
      view.current?.scrollToIndex(index, { align: 'nearest' })
  }, [view, selectedId, index])
}
