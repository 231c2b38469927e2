import type { AgentAutonomy, MemoryAboutMe } from '@/core/api/account/me'
import type { Iso } from '@/core/api/common'
import type { AgentConfig, PresenceStatus } from '@/core/api/company/participants'
import type { Face } from '../account/records'
import { type OfCompany, ofCompany } from '../store/tables'
import type { Trade } from './script'

export interface EmployeeRecord extends OfCompany, Face {
  role: string
  bio: string
  trade: Trade
  usualStatus: PresenceStatus
  departedAt: Iso | null
  config: AgentConfig
  /** Only owners, admins and `userIds` may use the employee. */
  scope?: { department: { id: string; name: string }; userIds: string[]; takesRequests: boolean }
}

export type MemoryRecord = OfCompany & Omit<MemoryAboutMe, 'agentName'> & { userId: string }

export type AutonomyRecord = OfCompany & AgentAutonomy

/** An answer that an employee still owes; `id` becomes the id of its message. */
export interface TurnRecord extends OfCompany {
  conversationId: string
  employeeId: string
  prompt: string
}

/** One stretch of an employee's work. */
export interface RunRecord extends OfCompany {
  employeeId: string
  conversationId: string | null
  activity?: string
  seconds: number
  failed: boolean
  endedAt: Iso
}

export const tables = () => ({
  employees: ofCompany<EmployeeRecord>(),
  memories: ofCompany<MemoryRecord>(),
  autonomy: ofCompany<AutonomyRecord>(),
  turns: ofCompany<TurnRecord>(),
  runs: ofCompany<RunRecord>(),
})

declare module '../store/tables' {
  interface Tables extends ReturnType<typeof tables> {}
}
