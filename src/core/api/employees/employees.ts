import { http } from '../../transport/http'
import type { ConversationRef } from '../chat/conversations'
import type { Iso, Named, NameOnly, Rows, Titled } from '../common'
import type { Person } from '../company/participants'
import type { ComputerRef } from '../computers/computers'
import { get, path, post } from '../request'
import type { CardRef, WorkPriority, WorkStatus } from '../work/work-items'

export type ManagedBy = 'platform' | 'customer'

/** What only owners and admins learn about an employee. */
export interface EmployeeAdministration {
  blueprint: { code: string; version: number } | null
  managedBy: ManagedBy
  configLocked: boolean
  computer: (ComputerRef & { daemonVersion?: string | null }) | null
  billingOwner: ManagedBy | 'unknown'
  managedGateway?: { flagEnabled: boolean; tokenIssued: boolean } | null
}

export interface AdminEmployeeRow extends EmployeeAdministration {
  person: Person
  departedAt: Iso | null
  /** Of the computer that it works on, also of one that the company has removed. */
  computerStatus?: ComputerRef['status'] | 'revoked'
  department: string | null
  positionCode: string | null
  positionName: string | null
  lastRunAt: Iso | null
}

export type RecentResult = { at: Iso } & (
  | { kind: 'work_done'; work: CardRef }
  | { kind: 'document'; document: Titled }
  | { kind: 'message'; excerpt: string; messageId: string; conversation: ConversationRef }
)

interface RunCounts {
  completedRuns: number
  failedRuns: number
}

export interface AgentOverview {
  employee: {
    person: Person
    online: boolean | null
    department?: string | null
    positionName?: string | null
    managedBy: ManagedBy
    blueprint?: { name: string; version: number } | null
    bio?: string | null
  }
  directConversationId?: string | null
  currentWork: (CardRef & { project?: NameOnly | null; status: WorkStatus })[]
  /** Tool ids. */
  capabilities: string[]
  recentResults: RecentResult[]
  projects: (Named & { color?: string; description: string })[]
  runtime: {
    today: RunCounts & { activeMinutes: number }
    last7d: RunCounts & { avgRunSeconds: number | null }
    lastActivityAt: Iso | null
  }
  admin?: EmployeeAdministration
}

export interface SessionPolicy {
  maxParallelSessions: number
  maxActiveWorkItems: number
  priorityPolicy: 'fifo' | 'priority'
}

export interface ResolvedSessionPolicy extends SessionPolicy {
  source: Record<keyof SessionPolicy, 'instance' | 'template' | 'default'>
}

interface SessionWork {
  workItemId: string
  title?: string
  titleHidden: boolean
}

export interface WorkDir extends SessionWork {
  state: 'retained' | 'idle'
  diskBytes?: number
  sizeTruncated: boolean
  lastUsedAt: number
  releaseRequested: boolean
  ownerId?: string
}

export interface WorkDisk {
  bytes: number
  truncated: boolean
  limitBytes: number
  overLimit: boolean
  warnBytes: number
  freeBytes: number
  minFreeBytes: number
  lowSpace: boolean
}

/** Times are in milliseconds. */
export interface AgentSessionsReport {
  workSessions: boolean
  heldForRuntime: boolean
  policy?: ResolvedSessionPolicy
  live?: {
    reportedAt: number
    socialBusy: boolean
    lanes: (SessionWork & { state: 'running' | 'waiting_slot' | 'idle'; diskBytes?: number })[]
    queue: (SessionWork & { position: number; queuedAt: number; priority?: WorkPriority })[]
    dirs: WorkDir[]
    disk?: WorkDisk
  }
}

export const agentOverview = (agentId: string) => get<AgentOverview>(path`/kovra/agents/${agentId}/overview`)
export const agentSessions = (agentId: string) => get<AgentSessionsReport>(path`/kovra/agents/${agentId}/sessions`)
export const releaseWorkDir = (agentId: string, workDirId: string) =>
  post(path`/kovra/agents/${agentId}/work-dirs/${workDirId}/release`, {})
export const newEmployeeSession = (agentId: string) => post(path`/kovra/agents/${agentId}/new-session`, {})
export const adminEmployees = () => get<Rows<AdminEmployeeRow>>('/kovra/admin/employees')
/** Those of a company that need not be the active one. */
export const employeesOfCompany = (companyId: string) =>
  http<Rows<AdminEmployeeRow>>('/kovra/admin/employees', { headers: { 'x-company-id': companyId } })
