// Employees, computers and connections as operators see them.
import type { ComputerPlacement } from '../../rules/computers/placement'
import type { Iso, Named } from '../common'
import type { DetectedEngine } from '../computers/computers'
import type { ResolvedSessionPolicy, SessionPolicy } from '../employees/employees'
import type { ComputerMigration, MigrationSupport } from '../employees/self-serve'
import type { GatewayTokenState } from './employees'

export interface PlatformEmployee extends Named {
  departedAt?: Iso | null
  managedBy: 'platform' | 'customer'
  selfServe?: boolean
  blueprintId?: string
  blueprintVersion?: number
  blueprintName?: string
  blueprintParams?: Record<string, string>
  providerProfile: string | null
  computerId?: string | null
  configLocked?: boolean
  /** Without one, the platform's own. */
  engine?: string
  engineInherit?: boolean
  templateEngines?: string[]
  /** `null` follows the default; absent is not known. */
  model?: string | null
  reasoningEffort?: string | null
  /** Otherwise a model that is set is the customer's choice. */
  operatorModelPin?: boolean
  /** Why a pinned model is not in effect. */
  modelRuntimeIssue?:
    | 'upgrade_required'
    | 'awaiting_report'
    | 'computer_offline'
    | 'computer_unavailable'
    | 'engine_unavailable'
  tools?: string[]
  disabledTools?: string[]
  learningMode?: string | null
  sessionPolicy?: Partial<SessionPolicy>
  sessionPolicyEffective?: ResolvedSessionPolicy
  templateSessions?: Partial<SessionPolicy>
  gitWorkspace?: boolean
  gatewayTokens?: GatewayTokenState
  connectorTokenForeignSourceAt?: Iso
  lastMigration?: Pick<ComputerMigration, 'id' | 'status' | 'errorCode' | 'updatedAt'>
}

export interface PlatformComputer extends Named {
  kind: 'local' | 'vps' | 'cloud'
  status: 'online' | 'busy' | 'standby' | 'offline'
  revokedAt?: Iso | null
  lastSeenAt?: Iso
  /** When the person who connected it confirmed what employees can reach there. */
  boundaryAcceptedAt?: Iso
  daemonVersion?: string
  /** Absent while it follows the global default. */
  runtimeTargetVersion?: string
  availableEngines?: string[]
  detectedEngines?: DetectedEngine[]
  placement?: ComputerPlacement
  /** Absent on a server that can't move an employee with its files. */
  migration?: MigrationSupport
}

export interface OfNamedCompany {
  companyId: string
  companyName: string
}

export type ComputerDirectoryRow = PlatformComputer & OfNamedCompany & { employees: number }
export interface EmployeeDirectoryRow extends PlatformEmployee, OfNamedCompany {
  /** The version of its template that it should be on. */
  targetVersion?: number
  computerName?: string
  computerStatus?: PlatformComputer['status'] | 'revoked'
}
