import type { CallHandoff, CallRecord, CallTranscriptTurn } from '@/core/api/live/live-calls'
import { clamp } from '@/core/rules/values'
import type { App } from '../app'
import { audienceOf } from '../messaging/access'
import { systemRow } from '../messaging/post'
import { newestFirst } from '../time'
import { linesOf } from './lines'
import type { CallHandoffRecord, LiveCallRecord } from './records'

export const turnsOf = ({ db }: App, { id }: { id: string }) => db.callTurns.by('call', id)
export const handoffsOf = ({ db }: App, { id }: { id: string }) => db.callHandoffs.by('call', id)

export const toHandoff = ({ companyId, callId, ...handoff }: CallHandoffRecord): CallHandoff => handoff

export function toCall(app: App, record: LiveCallRecord): CallRecord {
  const { companyId, endedAt, messageId, connection, summary, held, ...call } = record
  return {
    ...call,
    turnCount: turnsOf(app, call).filter(({ kind }) => kind !== 'note').length,
    online: held === true || (endedAt === null && Boolean(linesOf(app).get(call.id)?.socket)),
    interview: call.topic ? { topic: call.topic } : undefined,
    handoffs: handoffsOf(app, call).map(({ id, title, state, workItem, needsYou }) => ({
      id,
      title,
      state,
      workItem,
      needsYou,
    })),
  }
}

type Query = (name: string) => string | undefined

const limitOf = (query: Query, usual: number) => clamp(Number(query('limit')) || usual, 1, 200)

/** Newest first; the query gives `limit` and `before`. */
export function callsPage(app: App, conversationId: string, query: Query): CallRecord[] {
  const before = query('before')
  return newestFirst(app.db.liveCalls.by('conversation', conversationId), (call) => call.startedAt)
    .filter(({ startedAt }) => !before || startedAt < before)
    .slice(0, limitOf(query, 20))
    .map((call) => toCall(app, call))
}

/** The query gives `limit` and `afterSeq`. */
export const transcriptPage = (app: App, call: LiveCallRecord, query: Query): CallTranscriptTurn[] =>
  turnsOf(app, call)
    .filter(({ seq }) => seq > (Number(query('afterSeq')) || 0))
    .slice(0, limitOf(query, 100))
    .map(({ id, companyId, callId, ...turn }) => turn)

export const cardOf = (app: App, call: LiveCallRecord) =>
  systemRow(call.agentId, { kind: 'live_call', liveCall: toCall(app, call) })

/** Rewrites the call's card from the record as it is now, and tells the conversation. */
export function refreshCard(app: App, { id }: { id: string }): void {
  const call = app.db.liveCalls.get(id)
  const message = app.db.messages.get(call?.messageId)
  const conversation = app.db.conversations.get(call?.conversationId)
  if (!call || !message || !conversation) return
  const { body } = app.db.messages.update(message, { body: cardOf(app, call).body })
  const about = { conversationId: conversation.id, messageId: message.id }
  app.hub.emit(audienceOf(app, conversation), { type: 'live_call.updated', ...about, body })
}
