// Employees, computers and connections as operators see them.
import type { Iso, Named } from '../common'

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
  availableEngines?: string[]
  placement?: { role: 'shared_base' | 'vm_guest' | 'dedicated' | 'vm_host' }
}

export interface OfNamedCompany {
  companyId: string
  companyName: string
}

export type EmployeeDirectoryRow = PlatformEmployee & OfNamedCompany
export type ComputerDirectoryRow = PlatformComputer & OfNamedCompany
export type ConnectionDirectoryRow = Named & OfNamedCompany
