import { useMemo } from 'react'
import { useResource } from '../resource'
import { selectStoredMessages, useMessages } from '../stores/messages'
import type { Message } from './message'

export interface Thread {
  /** Missing while the conversation's list doesn't hold it; the panel then counts as closed. */
  root: Message | undefined
  replies: Message[]
  loading: boolean
  error: string | null
  reload(): void
}

/** Replies are the conversation's own messages, so whatever happens to one there happens here, and once. */
export function useThread(conversationId: string, rootId: string): Thread {
  const list = useMessages((state) => selectStoredMessages(state, conversationId))
  const root = useMemo(() => list.findLast((message) => message.id === rootId), [list, rootId])
  const replies = useMemo(() => list.filter((message) => message.quotedMessageId === rootId), [list, rootId])
  const { loading, error, reload } = useResource(root ? `thread:${conversationId}:${rootId}` : null, () =>
    useMessages.getState().loadReplies(conversationId, rootId),
  )
  return { root, replies, loading, error, reload }
}
