import { api } from '../api'
import type { ApiMessage } from '../api/chat/messages'
import { rememberContext } from '../session/session'
import { type Message, storedSequenceOf } from './message'

export const MESSAGE_PAGE_SIZE = 80

export const fetchPage = (conversationId: string, before?: number) =>
  api.getMessages(conversationId, { before, limit: MESSAGE_PAGE_SIZE })

/** The end of the first unbroken run: a hole anywhere above it is filled again. */
function anchorOf(known: Message[]): number | null {
  const sequences = known.flatMap((message) => storedSequenceOf(message) ?? [])
  return sequences.find((sequence, index) => (sequences[index + 1] ?? Number.POSITIVE_INFINITY) > sequence + 1) ?? null
}

/** The newest page, and every page between it and what is known. */
export async function fetchLatestMessages(conversationId: string, known: Message[]): Promise<ApiMessage[]> {
  const isSameContext = rememberContext()
  const anchor = anchorOf(known) ?? Number.POSITIVE_INFINITY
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
