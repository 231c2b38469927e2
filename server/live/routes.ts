import type {
  AgentCallStatus,
  CallQuote,
  CallRecord,
  CallSummary,
  CallTicket,
  CallTranscriptTurn,
  LiveConfig,
  LiveScene,
} from '@/core/api/live/live-calls'
import { isCallOngoing } from '@/core/rules/live/live-call'
import { requireUsable } from '../company/access'
import { flagsOf, requireFlag } from '../company/flags'
import { employeeOf } from '../company/participants'
import { Body } from '../http/body'
import { conflict, forbidden, found } from '../http/refusal'
import { type Call, inCompany, recordOf } from '../http/route'
import { myConversation, writable } from '../messaging/access'
import { announceMessage, appendMessage } from '../messaging/post'
import { quoteOf } from './billing'
import { blankCall, endCall, ongoingCallOf } from './calls'
import { linesOf } from './lines'
import type { LiveCallRecord } from './records'
import { sceneKindOf, sceneKinds } from './scenes'
import { callSocket } from './socket'
import { INPUT_RATE_HZ, OUTPUT_RATE_HZ } from './speech'
import { askForSummary } from './summary'
import { callsPage, cardOf, toCall, transcriptPage } from './views'

/** Every member of its conversation may read a call. */
export function visibleCall(call: Call): LiveCallRecord {
  const record = recordOf(call, call.db.liveCalls, 'Call')
  myConversation(call, record.conversationId)
  return record
}

export function ownCall(call: Call): LiveCallRecord {
  const record = visibleCall(call)
  if (record.startedBy !== call.user.id) throw forbidden('Only the person who started the call can do that')
  return record
}

/** The connection that the request names, unless another has taken the call since. */
function heldConnection(call: Call, record: LiveCallRecord): string | null {
  const connection = call.body.optionalText('connection')
  if (connection && connection !== record.connection) throw conflict('The call has moved', 'replaced')
  return connection
}

const ticketTo = (call: Call, { id }: LiveCallRecord, connection: string | null): CallTicket => ({
  ticket: call.tickets.issue(callSocket, call.session, { callId: id, connection }),
  wsPath: callSocket.path,
})

const employeeIn = (call: Call, id: string) => found(employeeOf(call, call.company.id, id), 'Employee')

function start(call: Call): LiveCallRecord {
  const { db, body, company, user } = call
  requireFlag(call, company.id, 'kovra_live_call', 'not_configured')
  const conversation = writable(call, myConversation(call, body.text('conversationId')))
  const employee = employeeIn(call, body.text('agentId'))
  if (!['direct', 'group'].includes(conversation.kind) || !conversation.members.includes(employee.id))
    throw conflict('This employee cannot be called from this conversation', 'not_one_to_one')
  requireUsable(call, employee.id)
  // The person first: whoever's own call has dropped must be offered to move or end it.
  if (ongoingCallOf(call, 'starter', user.id)) throw conflict('You are already in a call', 'caller_busy')
  if (ongoingCallOf(call, 'employee', employee.id)) throw conflict('This employee is in a call', 'agent_busy')

  const scene = body.optionalText('scene')
  const kind = sceneKindOf(call, scene)
  if (scene && !kind?.offer(call, employee, conversation))
    throw conflict('This employee does not take this kind of call', 'scene_unavailable')
  const { allowed, code } = quoteOf(call, company.id, scene)
  if (!allowed) throw conflict('The company cannot pay for this call', code)

  const parties = { companyId: company.id, conversationId: conversation.id, agentId: employee.id, startedBy: user.id }
  const record = db.liveCalls.put({ ...blankCall(), ...parties, scene })
  kind?.begin?.(call, record, body.object('sceneOptions') ?? new Body({}))
  const card = appendMessage(call, conversation, cardOf(call, db.liveCalls.get(record.id) ?? record))
  announceMessage(call, conversation, card)
  call.store.afterSave(() => linesOf(call).set(record.id, { socket: null, heardAt: Date.now() }))
  return db.liveCalls.update(record, { messageId: card.id })
}

export const callRoutes = [
  inCompany('GET /kovra/live/config', (call): LiveConfig => {
    const flags = flagsOf(call, call.company.id)
    return {
      enabled: flags.kovra_live_call,
      configured: true,
      mobileWeb: true,
      mobile: true,
      audio: { input: { sampleRateHz: INPUT_RATE_HZ }, output: { sampleRateHz: OUTPUT_RATE_HZ } },
      mobileAudio: 'native',
      mobileTransport: 'web',
      mobileBackground: true,
      capabilities: { vision: true, camera: true, billing: flags.kovra_live_call_billing },
      video: { maxLongSide: 1280, jpegQuality: 0.6, intervalMs: 1000, maxFrameBytes: 614_400 },
    }
  }),

  inCompany('GET /kovra/live/quote', (call): { billing: CallQuote } => ({
    billing: quoteOf(call, call.company.id, call.query('scene')),
  })),

  inCompany(
    'GET /kovra/live/agents/:id/status',
    (call): AgentCallStatus => ({
      busy: Boolean(ongoingCallOf(call, 'employee', employeeIn(call, call.param('id')).id)),
    }),
  ),

  inCompany('GET /kovra/live/agents/:id/scenes', (call): { scenes: LiveScene[] } => {
    const employee = employeeIn(call, call.param('id'))
    const conversation = myConversation(call, call.query('conversationId') ?? '')
    return { scenes: sceneKinds.of(call).flatMap((kind) => kind.offer(call, employee, conversation) ?? []) }
  }),

  inCompany('GET /kovra/conversations/:id/live-calls', (call): { calls: CallRecord[] } => ({
    calls: callsPage(call, myConversation(call).id),
  })),

  inCompany('POST /kovra/live/calls', (call): CallTicket & { call: CallRecord } => {
    const record = start(call)
    return { call: toCall(call, record), ...ticketTo(call, record, null) }
  }),

  inCompany('GET /kovra/live/calls/mine', (call): { call: CallRecord | null } => {
    const record = ongoingCallOf(call, 'starter', call.user.id)
    return { call: record?.companyId === call.company.id ? toCall(call, record) : null }
  }),

  inCompany('GET /kovra/live/calls/:id', (call): { call: CallRecord & { summary: CallSummary } } => {
    const record = visibleCall(call)
    return { call: { ...toCall(call, record), summary: record.summary } }
  }),

  inCompany('GET /kovra/live/calls/:id/transcript', (call): { turns: CallTranscriptTurn[] } => ({
    turns: transcriptPage(call, visibleCall(call)),
  })),

  inCompany('POST /kovra/live/calls/:id/ticket', (call): CallTicket => {
    const record = ownCall(call)
    if (!isCallOngoing(record)) throw conflict('The call has ended', 'ended')
    return ticketTo(call, record, heldConnection(call, record))
  }),

  inCompany('POST /kovra/live/calls/:id/end', (call): { call: CallRecord } => {
    const record = ownCall(call)
    if (isCallOngoing(record)) heldConnection(call, record)
    endCall(call, record, 'hangup')
    return { call: toCall(call, ownCall(call)) }
  }),

  inCompany('POST /kovra/live/calls/:id/summary', (call): { summary: CallSummary } => {
    const record = ownCall(call)
    return { summary: record.summary.status === 'failed' ? askForSummary(call, record) : record.summary }
  }),
]
