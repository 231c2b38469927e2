// A call's record, from its start to its bill.
import type { Iso } from '@/core/api/common'
import type { CallTranscriptTurn, LiveEndReason } from '@/core/api/live/live-calls'
import { CLOSE_ENDED } from '@/core/rules/live/call-wire'
import { isCallOngoing, NORMAL_END_REASONS } from '@/core/rules/live/live-call'
import { isOneOf } from '@/core/rules/values'
import type { App } from '../app'
import { newId, pairId } from '../ids'
import { now } from '../time'
import { billCall } from './billing'
import { linesOf, tell } from './lines'
import type { CallTurnRecord, LiveCallRecord } from './records'
import { sceneKindOf } from './scenes'
import { askForSummary, blankSummary } from './summary'
import { refreshCard, toCall, turnsOf } from './views'

export const blankCall = () =>
  ({
    id: newId('call-'),
    state: 'connecting',
    startedAt: now(),
    connectedAt: null,
    endedAt: null,
    durationMs: null,
    endReason: null,
    scene: null,
    messageId: null,
    connection: null,
    summary: blankSummary('none'),
  }) satisfies Partial<LiveCallRecord>

/** In any company: nobody holds two calls. */
export const ongoingCallOf = ({ db }: App, group: 'starter' | 'employee', id: string) =>
  db.liveCalls.by(group, id).find(isCallOngoing)

type TurnDraft = Pick<CallTranscriptTurn, 'speaker' | 'text'> & Partial<CallTranscriptTurn>

export function addTurn(app: App, call: LiveCallRecord, draft: TurnDraft): CallTurnRecord {
  const seq = turnsOf(app, call).length + 1
  const place = { id: pairId(call.id, String(seq)), companyId: call.companyId, callId: call.id, seq }
  return app.db.callTurns.put({ kind: 'speech', revised: false, at: now(), ...draft, ...place })
}

/** When the call was last known to be alive. */
export const lastWordOf = (app: App, call: LiveCallRecord) =>
  turnsOf(app, call).at(-1)?.at ?? call.connectedAt ?? call.startedAt

/** The record's part of an end. The time after `endedAt` is nobody's to pay. */
export function closeRecord(app: App, call: LiveCallRecord, endReason: LiveEndReason, endedAt: Iso): LiveCallRecord {
  const ended = app.db.liveCalls.update(call, {
    state: isOneOf(NORMAL_END_REASONS, endReason) ? 'ended' : 'failed',
    endReason,
    endedAt,
    durationMs: call.connectedAt ? Math.max(0, Date.parse(endedAt) - Date.parse(call.connectedAt)) : null,
    held: undefined,
  })
  return ended.connectedAt ? app.db.liveCalls.update(ended, { billing: billCall(app, ended) }) : ended
}

/** A call ends once and is billed once, however many ways its end arrives. */
export function endCall(app: App, { id }: { id: string }, endReason: LiveEndReason, at?: Iso): void {
  const call = app.db.liveCalls.get(id)
  if (!call || !isCallOngoing(call)) return
  const ended = closeRecord(app, call, endReason, at ?? (call.held ? lastWordOf(app, call) : now()))
  if (turnsOf(app, call).length > 0) askForSummary(app, ended)
  sceneKindOf(app, call.scene)?.end?.(app, ended)
  refreshCard(app, call)
  tell(app, call, { type: 'ended', call: toCall(app, app.db.liveCalls.get(id) ?? ended) })
  app.store.afterSave(() => dropLine(app, id, CLOSE_ENDED))
}

export function dropLine(app: App, callId: string, closeCode: number): void {
  const line = linesOf(app).get(callId)
  linesOf(app).delete(callId)
  line?.talk?.hush()
  line?.socket?.close(closeCode)
}
