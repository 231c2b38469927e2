import { api } from '../api'
import type { ApiMessage } from '../api/chat/messages'
import { rememberContext } from '../session/session'
import type { Message } from './message'
import { newestSequence } from './message-list'

export const MESSAGE_PAGE_SIZE = 80

export const fetchPage = (conversationId: string, before?: number) =>
  api.getMessages(conversationId, { before, limit: MESSAGE_PAGE_SIZE })

/** The newest page, and every page between it and what is known. */
export async function fetchLatestMessages(conversationId: string, known: Message[]): Promise<ApiMessage[]> {
  const isSameContext = rememberContext()
  const anchor = newestSequence(known) ?? Number.POSITIVE_INFINITY
  const pages: ApiMessage[][] = []
  let before: number | undefined
  for (;;) {
    const page = await fetchPage(conversationId, before)
    const oldest = page[0]?.sequence ?? 0
    // A server that ignores `before` would keep this loop going for ever.
    if (before !== undefined && oldest >= before) return pages.flat()
    pages.unshift(page)
    if (page.length < MESSAGE_PAGE_SIZE || oldest <= anchor || !isSameContext()) return pages.flat()
    before = oldest
  }
}
