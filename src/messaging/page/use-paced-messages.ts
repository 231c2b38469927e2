import { type RefObject, useCallback, useSyncExternalStore } from 'react'
import type { Message } from '@/core/chat/message'
import { selectConversationMessages, useMessages } from '@/core/stores/messages'
import type { MessageScrollerHandle } from './scroller/message-scroller'

/**
 * A conversation's messages. At the bottom, where each change costs a layout, those that follow the first within a
 * frame are drawn together: a slow machine would otherwise fall behind a busy chat for good. Further up each is
 * drawn alone, since the list keeps its place only while it grows at one end at a time.
 */
export function usePacedMessages(conversationId: string, scroller: RefObject<MessageScrollerHandle | null>): Message[] {
  const subscribe = useCallback(
    (redraw: () => void) => {
      let frame = 0
      const stop = useMessages.subscribe(() => {
        if (!frame || !scroller.current?.isAtBottom()) redraw()
        frame ||= requestAnimationFrame(() => {
          frame = 0
          redraw()
        })
      })
      return () => {
        stop()
        cancelAnimationFrame(frame)
      }
    },
    [scroller],
  )
  return useSyncExternalStore(subscribe, () => selectConversationMessages(useMessages.getState(), conversationId))
}
