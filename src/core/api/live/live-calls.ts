import type { LIVE_END_REASONS } from '../../rules/live/live-call'
import type { Decimal, Iso } from '../common'
import type { InterviewPack } from './interviews'

export type LiveEndReason = (typeof LIVE_END_REASONS)[number]

/** A task that the employee offered to take off the call. */
export interface CallHandoffSummary {
  id: string
  title: string
  state: 'proposed' | 'confirmed' | 'cancelled' | 'failed' | 'done'
  workItem: { id: string } | null
  needsYou?: true
}

export interface CallHandoff extends CallHandoffSummary {
  details: string
  /** When the employee will take the task without being answered. */
  autoConfirmAt?: Iso
  result?: { text: string; truncated: boolean }
}

export interface CallBilling {
  mode: 'billable' | 'interview_free'
  rule: string
  billedMs: number
  credits: Decimal
  interviewRemainingMinutes: number | null
}

export interface CallRequirement {
  id: string
  title: string
  version: number | null
  summary: string | null
}

/** A call as its card shows it. */
export interface LiveCall {
  id: string
  state: 'connecting' | 'active' | 'failed' | 'ended'
  durationMs: number | null
  scene: string | null
  turnCount: number | null
  connectedAt: Iso | null
  endReason: LiveEndReason | null
  startedBy?: string
  pack?: { id: string; label: string }
  topic?: string
  resumedFrom?: string
  handoffs?: CallHandoffSummary[]
  requirement?: CallRequirement
  billing?: CallBilling
}

/** A call as the requests and its socket give it. */
export interface CallRecord extends LiveCall {
  conversationId: string
  agentId: string
  startedAt: Iso
  /** One of its starter's devices is connected to it. */
  online: boolean
  interview?: { topic: string | null }
  /** The later call that carried this interview on. */
  continuedBy?: string
}

export interface CallCommitment {
  who: 'agent' | 'user'
  what: string
}

export interface CallSummary {
  status: 'none' | 'pending' | 'ready' | 'failed'
  summary: string | null
  points: string[]
  commitments: CallCommitment[]
  open: string[]
  error?: 'timeout' | 'format' | 'failed'
}

export interface CallTranscriptTurn {
  seq: number
  speaker: 'user' | 'agent' | 'system'
  kind: 'speech' | 'typed' | 'note'
  text: string
  revised: boolean
  at: Iso
}

export interface VideoSettings {
  maxLongSide: number
  jpegQuality: number
  intervalMs: number
  maxFrameBytes: number
}

export interface LiveConfig {
  enabled: boolean
  configured: boolean
  /** Phone browsers may call. */
  mobileWeb?: boolean
  /** The phone app may call. A server that says either also takes reports of the client's audio state. */
  mobile?: boolean
  audio: Record<'input' | 'output', { sampleRateHz: number }>
  mobileAudio?: string
  mobileTransport?: string
  mobileSoftAec?: boolean
  mobileRingback?: string
  mobileFirstGuardMs?: number
  mobileEchoGate?: boolean
  mobileBackground?: boolean
  capabilities?: { vision?: boolean; camera?: boolean; billing?: boolean }
  video?: Partial<VideoSettings>
}

export interface CallQuote {
  allowed: boolean
  code?: 'insufficient_credits' | 'interview_quota_exhausted'
  mode: CallBilling['mode']
  lowBalance: boolean
  minutesLeft?: number
  creditsPerMinute?: number
}

export interface AgentCallStatus {
  busy: boolean
}

/** An interview that has ended and can be carried on. */
export interface ResumableCall {
  callId: string
  endedAt: Iso | null
  pack: InterviewPack
  topic: string | null
  counts: Record<'rules' | 'exceptions' | 'open' | 'covered' | 'todo', number>
}

/** A kind of call that an employee offers besides the free one. */
export interface LiveScene {
  id: string
  label: string
  description: string
  packs: InterviewPack[]
  resumable: ResumableCall | null
  /** It can work on requirement documents. */
  requirements?: true
}

export interface SceneOptions {
  pack?: string
  resumeFrom?: string
  topic?: string
  newRequirement?: Record<string, never>
  requirementId?: string
  improveAgentId?: string
}

export interface CallRequest {
  conversationId: string
  agentId: string
  scene: string | null
  sceneOptions?: SceneOptions
}

export interface CallTicket {
  ticket: string
  wsPath?: string
}
