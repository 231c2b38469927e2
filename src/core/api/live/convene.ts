import type { Iso } from '../common'
import { get, path, post } from '../request'

export interface ConveneSession {
  id: string
  conversation_id: string
  title: string
  flair?: string
  state: 'live' | 'ended'
  started_at: Iso
}

export interface ConveneEntry {
  id: string
  authorId: string
  kind: 'speech' | 'decision'
  body: string
  decision?: { headline: string; body: string }
  createdAt: Iso
}

export type ConveneNews = { sessionId: string } & (
  | { kind: 'started'; data: ConveneSession }
  | { kind: 'transcript'; data: ConveneEntry }
  | { kind: 'ended' }
)

export const startConvene = (conversationId: string, topic: string) =>
  post<ConveneSession>(path`/conversations/${conversationId}/convene`, { topic })
export const getActiveConvene = (conversationId: string) =>
  get<ConveneSession | null>(path`/conversations/${conversationId}/convene`)
export const getConveneTranscript = (conveneId: string) => get<ConveneEntry[]>(path`/convene/${conveneId}/transcript`)
