// Employees, computers and connections as operators see them.
import type { ComputerPlacement } from '../../rules/computers/placement'
import type { Iso, Named } from '../common'
import type { DetectedEngine } from '../computers/computers'

export interface PlatformEmployee extends Named {
  departedAt?: Iso | null
  managedBy: 'platform' | 'customer'
  selfServe?: boolean
  blueprintId?: string
  blueprintVersion?: number
  blueprintName?: string
  providerProfile: string | null
  computerId?: string | null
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
}

export interface OfNamedCompany {
  companyId: string
  companyName: string
}

export type EmployeeDirectoryRow = PlatformEmployee & OfNamedCompany
export type ComputerDirectoryRow = PlatformComputer & OfNamedCompany & { employees: number }
