import type { Iso } from '@/core/api/common'
import type { ConveneEntry, ConveneSession } from '@/core/api/live/convene'
import type { CallHandoff, CallRecord, CallSummary, CallTranscriptTurn } from '@/core/api/live/live-calls'
import type { LiveVoice } from '@/core/api/live/live-voices'
import { Table } from '../store/table'
import type { OfCompany } from '../store/tables'

export interface LiveCallRecord extends OfCompany, Omit<CallRecord, 'online' | 'turnCount' | 'handoffs' | 'interview'> {
  startedBy: string
  endedAt: Iso | null
  /** Its card in the conversation. */
  messageId: string | null
  /** Names the client that holds the call; any other has been replaced. */
  connection: string | null
  summary: CallSummary
  /** An example that rests, also over a restart, until somebody acts on it. */
  held?: boolean
}

export type CallTurnRecord = OfCompany & CallTranscriptTurn & { callId: string }

export type CallHandoffRecord = OfCompany & CallHandoff & { callId: string }

/** The platform's, for all companies. */
export interface VoiceRecord extends Required<Omit<LiveVoice, 'hasSample'>> {
  engineId: string
  engineVoiceId: string
  enabled: boolean
  sortOrder: number
  /** "spoken" is made on request, in the voice itself. */
  sample: 'spoken' | { contentType: string; base64: string } | null
}

export interface ConveneRecord extends OfCompany, ConveneSession {
  entries: ConveneEntry[]
  /** The employees who have yet to speak. */
  speakerIds: string[]
}

const ofCall = <Record extends OfCompany & { callId: string }>() =>
  new Table<Record, 'company' | 'call'>({ company: (record) => record.companyId, call: (record) => record.callId })

export const tables = () => ({
  liveCalls: new Table<LiveCallRecord, 'company' | 'conversation' | 'starter' | 'employee'>({
    company: (call) => call.companyId,
    conversation: (call) => call.conversationId,
    starter: (call) => call.startedBy,
    employee: (call) => call.agentId,
  }),
  callTurns: ofCall<CallTurnRecord>(),
  callHandoffs: ofCall<CallHandoffRecord>(),
  voices: new Table<VoiceRecord>(),
  convenes: new Table<ConveneRecord, 'company' | 'conversation'>({
    company: (convene) => convene.companyId,
    conversation: (convene) => convene.conversation_id,
  }),
})
