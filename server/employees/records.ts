import type { AgentAutonomy, MemoryAboutMe } from '@/core/api/account/me'
import type { Iso } from '@/core/api/common'
import type { AgentConfig, PresenceStatus } from '@/core/api/company/participants'
import type { GranteeType } from '@/core/api/employees/agent-access'
import type { Face } from '../account/records'
import type { CompactionProfile } from '../company/records'
import { Table } from '../store/table'
import { type OfCompany, ofCompany } from '../store/tables'
import type { Trade } from './script'

export interface EmployeeRecord extends OfCompany, Face {
  role: string
  bio: string
  trade: Trade
  usualStatus: PresenceStatus
  departedAt: Iso | null
  /** Every member reads this. */
  config: AgentConfig
  hiredAt: Iso
  /** Without one, everyone in the company may use it. */
  departmentId: string | null
  /** Those who may not use it may ask to. */
  takesRequests: boolean
  positionCode: string | null
  managedBy: 'platform' | 'customer'
  /** The template that it was made from. */
  blueprint: { id: string; version: number; params: Record<string, string> } | null
  trainerIds: string[]
  voiceId: string | null
  policies: EmployeePolicies
}

/** What is absent follows the template or the company. */
export interface EmployeePolicies {
  egress?: 'kovra_only'
  emailPrefix?: string
  compaction?: CompactionProfile
  learningMode?: 'disabled' | 'confirm_only'
  sessions?: { maxParallelSessions?: number; maxActiveWorkItems?: number; priorityPolicy?: 'fifo' | 'priority' }
}

export interface Grantee {
  type: GranteeType
  /** Empty for the company. */
  id: string
}

export interface GrantRecord extends OfCompany {
  employeeId: string
  grantee: Grantee
  /** To "view" and to "control" are rights to its desktop. */
  right: 'use' | 'view' | 'control'
  /** The only application that a right to the desktop covers. */
  appId: string | null
  approvalId: string | null
  grantedBy: string | null
  createdAt: Iso
}

export type MemoryRecord = OfCompany & Omit<MemoryAboutMe, 'agentName'> & { userId: string }

export type AutonomyRecord = OfCompany & AgentAutonomy

/** An answer that an employee still owes; `id` becomes the id of its message. */
export interface TurnRecord extends OfCompany {
  conversationId: string
  employeeId: string
  prompt: string
  cause: RunRecord['cause']
}

/** What happened in a run besides its model calls, which the ledger holds. */
export interface RunStep {
  at: Iso
  kind: 'input' | 'tool' | 'message'
  title: string
  text: string
}

/** One stretch of an employee's work. Its cost is the sum of its lines in the ledger. */
export interface RunRecord extends OfCompany {
  employeeId: string
  cause: 'message' | 'calendar' | 'work_item' | 'convene'
  conversationId: string | null
  workItemId: string | null
  projectId: string | null
  /** The template's version as it was then. */
  blueprint: { id: string; version: number } | null
  activity?: string
  status: 'running' | 'completed' | 'failed' | 'skipped' | 'cancelled'
  startedAt: Iso
  endedAt: Iso | null
  steps: RunStep[]
  summary?: string
  failureKind?: string
  error?: string
  /** The request for more credits that its failure led to. */
  approvalId?: string
  /** An example that rests, also over a restart, until somebody acts on it. */
  held?: boolean
}

export const tables = () => ({
  employees: ofCompany<EmployeeRecord>(),
  grants: new Table<GrantRecord, 'company' | 'employee'>({
    company: (grant) => grant.companyId,
    employee: (grant) => grant.employeeId,
  }),
  memories: ofCompany<MemoryRecord>(),
  autonomy: ofCompany<AutonomyRecord>(),
  turns: ofCompany<TurnRecord>(),
  /** Those that a budget has stopped, each with the request for more credits that it waits for. */
  heldTurns: ofCompany<TurnRecord & { approvalId: string }>(),
  runs: new Table<RunRecord, 'company' | 'employee' | 'workItem'>({
    company: (run) => run.companyId,
    employee: (run) => run.employeeId,
    workItem: (run) => run.workItemId ?? undefined,
  }),
})

declare module '../store/tables' {
  interface Tables extends ReturnType<typeof tables> {}
}
