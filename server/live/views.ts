import type { CallHandoff, CallRecord, CallTranscriptTurn } from '@/core/api/live/live-calls'
import type { App } from '../app'
import { countIn, limitIn } from '../http/operator'
import type { Call } from '../http/route'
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

/** Newest first; the query gives `limit` and `before`. */
export function callsPage(call: Call, conversationId: string): CallRecord[] {
  const before = call.query('before')
  return newestFirst(call.db.liveCalls.by('conversation', conversationId), ({ startedAt }) => startedAt)
    .filter(({ startedAt }) => !before || startedAt < before)
    .slice(0, limitIn(call, 20))
    .map((record) => toCall(call, record))
}

/** The query gives `limit` and `afterSeq`. */
export const transcriptPage = (call: Call, record: LiveCallRecord): CallTranscriptTurn[] =>
  turnsOf(call, record)
    .filter(({ seq }) => seq > countIn(call, 'afterSeq', 0))
    .slice(0, limitIn(call, 100))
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
