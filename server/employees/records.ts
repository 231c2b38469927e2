import type { AgentAutonomy } from '@/core/api/account/me'
import type { Iso } from '@/core/api/common'
import type { AgentConfig, PresenceStatus } from '@/core/api/company/participants'
import type { GranteeType } from '@/core/api/employees/agent-access'
import type { MemoryHealth } from '@/core/api/employees/memories'
import type { ComputerMigration } from '@/core/api/employees/self-serve'
import type { WorkMethodStatus } from '@/core/api/knowledge/work-methods'
import type { CompactionProfile } from '@/core/rules/employees/compaction'
import type { Face } from '../account/records'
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
  /** What an operator fixed. Read it with `pinOf`. */
  modelPin?: { model: string; reasoningEffort: string | null }
  /** What is known of the tokens that its runtime holds. */
  tokens?: Partial<Record<'gateway' | 'connector', { revokedAt?: Iso; foreignSourceAt?: Iso; lastIp?: string }>>
  /** What it keeps on its computer: its folder, and its memory if that lives there. Its own id until it leaves one behind. */
  homeId?: string
  /** By computer: the homes that it left there, and finds again when it comes back. */
  homesLeft?: Record<string, string>
  /** Without `onComputer` the server holds its memory. */
  memory?: { onComputer?: boolean } & Pick<MemoryHealth, 'lastTidy' | 'needsAttention'>
}

/** What is absent follows the template or the company. */
export interface EmployeePolicies {
  egress?: 'kovra_only'
  emailPrefix?: string
  /** The company's code when its address was made, if that has changed since. */
  emailCode?: string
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

export interface MemoryRecord extends OfCompany {
  agentId: string
  path: string
  body: string
  kind: string
  updatedAt: Iso
  pinned?: boolean
  /** A participant. */
  about?: string
  conversationId?: string
  projectId?: string
  /** The person in whose private chat it was noted. */
  privateOf?: string
  /** The day of the tidying that set this copy aside. */
  batch?: string
  /** The employee's `homeId` when it was noted. */
  homeId?: string
  editedBy?: string
}

/** A file that the employee reads up on. The learned ones are never stored here: `skillsOf` adds them. */
export interface SkillRecord extends OfCompany {
  employeeId: string
  path: string
  body: string
  origin: 'template' | 'pack' | 'learned' | 'own'
  updatedAt: Iso
}

/** A proposed change of a work method, which becomes a version when it is confirmed. */
export interface MethodVersionRecord extends OfCompany {
  employeeId: string
  skillName: string
  title: string
  description?: string
  status: WorkMethodStatus
  version: number | null
  baseVersion: number | null
  changeKind: string
  ruleNo?: number
  ruleText?: string
  previousRuleText?: string
  body: string
  /** A trainer said it, so it needed no confirmation. */
  direct?: boolean
  conversationId?: string
  anchorMessageId?: string
  /** The person from whose private chat it comes, who must agree before anyone else reads it. */
  consentOf?: string
  consented?: boolean
  expiresAt?: Iso
  decidedBy?: string
  decidedAt?: Iso
  readCount: number
  lastReadAt?: Iso
}

export interface MigrationRecord extends OfCompany, Omit<ComputerMigration, 'agentId' | 'cancellable'> {
  employeeId: string
  sourceComputerId: string
  requestedBy: string
}

type AutonomyRecord = OfCompany & AgentAutonomy

/** An answer that an employee still owes; `id` becomes the id of its message. */
export interface TurnRecord extends OfCompany {
  conversationId: string
  employeeId: string
  prompt: string
  cause: RunRecord['cause']
  messageId?: string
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
  /** The message that woke it. */
  messageId?: string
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

export const ofEmployee = <Record extends OfCompany & { employeeId: string }>() =>
  new Table<Record, 'company' | 'employee'>({
    company: (record) => record.companyId,
    employee: (record) => record.employeeId,
  })

export const tables = () => ({
  employees: ofCompany<EmployeeRecord>(),
  grants: ofEmployee<GrantRecord>(),
  methodVersions: ofEmployee<MethodVersionRecord>(),
  migrations: ofEmployee<MigrationRecord>(),
  skills: ofCompany<SkillRecord>(),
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
