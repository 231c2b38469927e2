import type {
  AgentCallStatus,
  CallQuote,
  CallRecord,
  CallRequest,
  CallSummary,
  CallTicket,
  CallTranscriptTurn,
  LiveConfig,
} from '@/core/api/live/live-calls'
import { formQuery, get, path, post } from '@/core/api/request'
import { normalizeHandoffList } from '@/core/rules/live/call-handoffs'
import { LIVE_SOCKET_PATH } from '@/core/rules/live/call-wire'
import { fieldsOf, isOneOf, oneOf, readList, trimmedOrNull } from '@/core/rules/values'
import { http } from '@/core/transport/http'
import { wsOrigin } from '@/core/transport/origin'
import { normalizeScenes } from './scenes'

const CALL_SUMMARY_STATUSES = ['none', 'pending', 'ready', 'failed'] as const

export function normalizeCallSummary(value: unknown): CallSummary | null {
  const { status, error, ...fields } = fieldsOf(value)
  if (!isOneOf(CALL_SUMMARY_STATUSES, status)) return null
  const blank = { status, summary: null, points: [], commitments: [], open: [] }
  const summary = trimmedOrNull(fields.summary)
  if (status === 'failed') return { ...blank, error: oneOf(['timeout', 'format'] as const, error, 'failed') }
  if (status !== 'ready') return blank
  if (!summary) return { ...blank, status: 'failed', error: 'failed' }
  const commitments = readList(fields.commitments, (entry) => {
    const [{ who }, what] = [fieldsOf(entry), trimmedOrNull(fieldsOf(entry).what)]
    return isOneOf(['agent', 'user'] as const, who) && what ? { who, what } : null
  })
  const [points, open] = [readList(fields.points, trimmedOrNull), readList(fields.open, trimmedOrNull)]
  return { status, summary, points, commitments, open }
}

const inFlight = new Map<string, Promise<unknown>>()

/** Many cards and buttons ask the same at once. No answer is kept. */
function shared<Answer>(from: string): Promise<Answer> {
  const request = inFlight.get(from) ?? get(from).finally(() => inFlight.get(from) === request && inFlight.delete(from))
  inFlight.set(from, request)
  return request as Promise<Answer>
}

/** Whoever asks after a change must not be given the answer to a request from before it. */
export const forgetSharedRequests = () => inFlight.clear()

const callAt = (id: string) => path`/kovra/live/calls/${id}`

export const liveApi = {
  config: () => get<LiveConfig>('/kovra/live/config'),
  quote: async (agentId: string, scene: string | null) =>
    (await get<{ billing: CallQuote }>(`/kovra/live/quote${formQuery({ agentId, scene })}`)).billing,
  agentStatus: (agentId: string) => shared<AgentCallStatus>(path`/kovra/live/agents/${agentId}/status`),
  scenes: async (agentId: string, conversationId: string) =>
    normalizeScenes(await shared(path`/kovra/live/agents/${agentId}/scenes` + formQuery({ conversationId }))),

  start: (request: CallRequest) => post<CallTicket & { call: CallRecord }>('/kovra/live/calls', request),
  /** With its `connection`, the same client comes back; without, it takes the call over. */
  ticket: (callId: string, connection?: string) => post<CallTicket>(`${callAt(callId)}/ticket`, { connection }),
  /** `companyId`: the call's company, which the person may have left by now. */
  end: (callId: string, connection?: string, companyId?: string | null) =>
    http<{ call: CallRecord }>(`${callAt(callId)}/end`, {
      method: 'POST',
      body: JSON.stringify({ connection }),
      headers: companyId ? { 'x-company-id': companyId } : {},
    }),
  mine: () => get<{ call: CallRecord | null }>('/kovra/live/calls/mine'),
  async get(callId: string): Promise<{ call: CallRecord }> {
    const { call } = await get<{ call: CallRecord }>(callAt(callId))
    return { call: call.handoffs ? { ...call, handoffs: normalizeHandoffList(call.handoffs) } : call }
  },

  list: (conversationId: string, page: { limit: number; before?: string }) =>
    shared<{ calls: CallRecord[] }>(path`/kovra/conversations/${conversationId}/live-calls` + formQuery(page)),
  transcript: (callId: string, page: { afterSeq?: number; limit: number }) =>
    get<{ turns: CallTranscriptTurn[] }>(`${callAt(callId)}/transcript${formQuery(page)}`),
  summary: async (callId: string) =>
    normalizeCallSummary(fieldsOf((await shared<{ call?: unknown }>(callAt(callId))).call).summary),
  retrySummary: async (callId: string) =>
    normalizeCallSummary((await post<{ summary?: unknown }>(`${callAt(callId)}/summary`, {})).summary),
}

export const liveSocketUrl = (wsPath: string | undefined, callId: string, ticket: string) =>
  wsOrigin() + (wsPath?.startsWith('/') ? wsPath : LIVE_SOCKET_PATH) + formQuery({ call: callId, ticket })
