// The ends that nobody asks for.
import { CLOSE_FORBIDDEN } from '@/core/rules/live/call-wire'
import { isCallOngoing } from '@/core/rules/live/live-call'
import type { App } from '../app'
import { mayUse } from '../company/access'
import { employeeOf } from '../company/participants'
import { memberOf } from '../http/membership'
import { SECOND } from '../time'
import { affordableMs, LONGEST_CALL_MS } from './billing'
import { dropLine, endCall, lastWordOf } from './calls'
import { type Line, linesOf } from './lines'
import type { LiveCallRecord } from './records'

const SILENT_SOCKET_MS = 30 * SECOND
const CLIENT_GONE_MS = 45 * SECOND

function isStillAllowed(app: App, { companyId, conversationId, startedBy, agentId }: LiveCallRecord): boolean {
  const [member, employee] = [memberOf(app, companyId, startedBy), employeeOf(app, companyId, agentId)]
  const members = app.db.conversations.get(conversationId)?.members ?? []
  return !!member && !!employee && mayUse(app, member, employee) && members.includes(startedBy)
}

function check(app: App, call: LiveCallRecord, line: Line, time: number): void {
  const lengthMs = call.connectedAt ? time - Date.parse(call.connectedAt) : 0
  if (time - line.heardAt >= SILENT_SOCKET_MS) line.socket?.terminate()
  if (!isStillAllowed(app, call)) {
    dropLine(app, call.id, CLOSE_FORBIDDEN)
    endCall(app, call, 'client_gone')
  } else if (time - line.heardAt >= CLIENT_GONE_MS) {
    endCall(app, call, 'client_gone', new Date(line.heardAt).toISOString())
  } else if (lengthMs >= LONGEST_CALL_MS) endCall(app, call, 'max_duration')
  else if (lengthMs > affordableMs(app, call)) endCall(app, call, 'balance_exhausted')
  else line.talk?.checkIdle(time)
}

export function checkCalls(app: App, time = Date.now()): void {
  for (const [id, line] of linesOf(app)) {
    const call = app.db.liveCalls.get(id)
    if (call) app.store.write(() => check(app, call, line, time))
    else dropLine(app, id, CLOSE_FORBIDDEN)
  }
}

export function endOrphanedCalls(app: App): void {
  for (const call of app.db.liveCalls.all())
    if (isCallOngoing(call) && !call.held) endCall(app, call, 'server_restart', lastWordOf(app, call))
}
