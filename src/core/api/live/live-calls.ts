import type { Decimal, Iso } from '../common'

export type LiveEndReason =
  | 'hangup'
  | 'agent_hangup'
  | 'client_gone'
  | 'idle'
  | 'max_duration'
  | 'engine_failed'
  | 'server_restart'
  | 'stale'
  | 'error'
  | 'balance_exhausted'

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
