// Choosing an employee's computer, and moving it to another with everything that it keeps there.
import type { Iso, Named } from '../common'
import { buildQuery, get, path, post } from '../request'

export interface MigrationSupport {
  supported: boolean
  reason?: 'runtime_outdated' | 'platform_unsupported' | 'unknown_version'
}

export interface ComputerChoice extends Named {
  online: boolean
  selectable: boolean
  current?: boolean
  sharedBase?: boolean
  sharedBaseHost?: boolean
  unavailableReason?:
    | 'current_computer'
    | 'dedicated_to_other_employee'
    | 'other_employee_vm'
    | 'missing_tvh'
    | 'not_assignable'
  placement: { role?: string; hostComputerName?: string; activeEmployeeCount: number }
  /** A server without migrations sends it for no computer. */
  migration?: MigrationSupport
}

export interface SelfServeComputers {
  computers: ComputerChoice[]
  agent?: {
    movable: boolean
    blockedReason?:
      | 'not_on_own_computer'
      | 'no_other_computer'
      | 'runs_in_progress'
      | 'unplaced'
      | 'computer_migration_in_progress'
    runsInProgress: number
    migration?: MigrationSupport
  }
}

export type MigrationStatus =
  | 'requested'
  | 'surveying'
  | 'preparing_target'
  | 'packing'
  | 'uploaded'
  | 'installing'
  | 'installed'
  | 'switching'
  | 'switched'
  | 'completed'
  | 'rolling_back'
  | 'failed'
  | 'cancelled'

export interface ComputerMigration {
  id: string
  agentId: string
  targetComputerId: string
  status: MigrationStatus
  entry: 'ui' | 'steward' | 'platform'
  waitingFor?: 'source_offline' | 'target_offline' | 'target_waking' | 'employee_busy' | null
  errorCode?: string | null
  refusalCode?: string | null
  progress: {
    fileCount: number | null
    plainBytes: number | null
    partCount: number | null
    partsUploaded: number
    partsDownloaded: number
  }
  cancellable: boolean
  asideCount?: number
  finishedAt?: Iso | null
  updatedAt: Iso
}

interface OneMigration {
  migration: ComputerMigration
}

export const selfServeComputers = (agentId?: string) =>
  get<SelfServeComputers>(`/kovra/self-serve/computers${buildQuery({ agentId })}`)
export const moveSelfServeComputer = (agentId: string, computerId: string) =>
  post(path`/agents/${agentId}/computer`, { computerId })
export const startComputerMigration = (agentId: string, computerId: string, requestId: string) =>
  post<OneMigration>(path`/kovra/agents/${agentId}/computer-migrations`, { computerId, requestId })
export const currentComputerMigration = (agentId: string) =>
  get<{ migration: ComputerMigration | null }>(path`/kovra/agents/${agentId}/computer-migrations/current`)
export const cancelComputerMigration = (id: string) => post<OneMigration>(path`/kovra/computer-migrations/${id}/cancel`)
export const retryComputerMigration = (id: string, requestId: string) =>
  post<OneMigration>(path`/kovra/computer-migrations/${id}/retry`, { requestId })
