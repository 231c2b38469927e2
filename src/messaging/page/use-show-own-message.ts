import { type RefObject, useLayoutEffect, useRef } from 'react'
import { type Message, messageKey } from '@/core/chat/message'
import { getUserId } from '@/core/session/session'
import type { MessageScrollerHandle } from './scroller/message-scroller'

/** Goes to the bottom when the person sends something from this window, wherever they were reading. */
export function useShowOwnMessage(
  messages: readonly Message[],
  scroller: RefObject<MessageScrollerHandle | null>,
  belongsHere: (sent: Message) => boolean = () => true,
): void {
  const before = useRef(messages)
  useLayoutEffect(() => {
    const known = before.current
    before.current = messages
    const last = messages.findLast((message) => !message.streaming)
    // A poll is the one message that has no copy on its way: it appears when the server has it.
    const isSentHere = last?.pending || (last?.kind === 'poll' && last.authorId === getUserId())
    if (!last || !isSentHere || scroller.current?.isAtBottom()) return
    const isKnown = known.some((message) => messageKey(message) === messageKey(last))
    if (!isKnown && belongsHere(last)) scroller.current?.scrollToLatest()
  })
}
