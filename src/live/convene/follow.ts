import type { ConveneEntry, ConveneNews, ConveneSession } from '@/core/api/live/convene'

export interface Convene {
  session: ConveneSession
  entries: ConveneEntry[]
}

/**
 * The conversation's newest convene, from what was loaded and all that has been heard since. The news are kept rather
 * than applied as they come, because entries can arrive before the answer that names their convene.
 */
export function followConvene(conversationId: string, loaded: Convene | null, news: ConveneNews[]): Convene | null {
  const started = news.flatMap((each) => (each.kind === 'started' ? each.data : []))
  const session = [...(loaded ? [loaded.session] : []), ...started]
    .filter((each) => each.conversation_id === conversationId)
    .sort((a, b) => Date.parse(a.started_at) - Date.parse(b.started_at))
    .at(-1)
  if (!session) return null
  const own = news.filter(({ sessionId }) => sessionId === session.id)
  const entries = [
    ...(loaded?.session.id === session.id ? loaded.entries : []),
    ...own.flatMap((each) => (each.kind === 'transcript' ? each.data : [])),
  ]
  return {
    session: own.some(({ kind }) => kind === 'ended') ? { ...session, state: 'ended' } : session,
    entries: [...new Map(entries.map((entry) => [entry.id, entry])).values()],
  }
}
