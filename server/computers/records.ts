import type { Iso } from '@/core/api/common'
import type { DetectedEngine, EngineDefaults } from '@/core/api/computers/computers'
import type { VmAdminCredential } from '@/core/api/computers/vm-admin'
import type { DedicatedComputerRow, VmHost } from '@/core/api/platform/computers'
import { type OfCompany, ofCompany } from '../store/tables'

export interface Placement {
  role: 'shared_base' | 'vm_guest' | 'dedicated' | 'vm_host'
  /** The machine that a shared base or a guest runs on. */
  hostComputerId?: string
  /** The only employee who may work on it. */
  exclusiveAgentId?: string
  dedication?: Pick<DedicatedComputerRow, 'assignedAt' | 'lastSeenIp' | 'sharedAlertAt'>
}

/** What a computer's runtime says about itself. */
export interface ComputerReport {
  name: string
  os: 'darwin' | 'linux' | 'win32'
  /** The first is the computer's default engine. */
  engines: DetectedEngine[]
  daemonVersion: string
  /** A service starts the runtime again when it ends. */
  supervised: boolean
}

export interface ComputerRecord extends OfCompany, ComputerReport {
  kind: 'cloud' | 'vps' | 'local'
  status: 'online' | 'busy' | 'standby' | 'offline'
  pairedAt: Iso
  /** When it went offline; one that is there is seen at every moment. Read it with `lastSeenOf`. */
  offlineSince: Iso | null
  /** The company no longer sees it, operators do. It stays offline. */
  revokedAt: Iso | null
  placement: Placement | null
  /** The runtime is up, but a failed update has kept its employees from starting since then. */
  staffStoppedSince?: Iso
  /** Of the key that its runtime reports with. The examples have no runtime, and stay as they are. */
  keyHash?: string
  engineDefaults?: EngineDefaults
  /** When the person who connected it confirmed what employees can reach there. */
  boundaryAcceptedAt?: Iso
  /** What a VM host reports of itself. */
  lends?: Pick<VmHost, 'budget' | 'driver' | 'reported' | 'macos'>
  /** Set by an operator in place of the newest version. */
  runtimeTarget?: { runtimeVersion: string; daemonVersion: string; manifestUrl: string; setAt: Iso }
}

/** A code that hasn't been used; `id` is its hash. */
export interface PairingRecord extends OfCompany {
  purpose: PairingPurpose
  issuedBy: string | null
  expiresAt: Iso
}

export type PairingPurpose =
  { type: 'add'; kind: 'local' | 'vps'; label?: string; placement?: Placement } | { type: 'repair'; computerId: string }

/** The administrator's account inside a Mac VM, as it was last asked for. */
export interface VmAdminRecord extends VmAdminCredential {
  /** Read it with `unseal`. */
  sealedPassword: string
  /** Set once the host has made the account; its name is fixed from then on. */
  created: boolean
}

export interface VmRecord extends OfCompany {
  /** Of the employee that it is made for. */
  employeeName: string
  role?: 'shared_base'
  agentId?: string
  software?: string[]
  hostComputerId: string
  /** The computer that it became when it paired. */
  guestComputerId?: string
  // biome-ignore format: in the order of a VM's life
  observedState: 'pending' | 'creating' | 'stopped' | 'starting' | 'running' | 'stopping' | 'deleting' | 'deleted' | 'error' | 'lost'
  desiredState: 'running' | 'stopped' | 'deleted'
  lastError?: string
  os: 'linux' | 'macos'
  cpus: number
  memoryMib: number
  diskGib: number
  powerPolicy?: 'always_on' | 'on_demand'
  idleSleepMinutes?: number
  updates?: { securityUpdatedAt?: Iso; pendingSecurity?: number }
  /** The employee that is still to be delivered to it. */
  order?: { blueprintId: string; version: number; providerProfile: string | null; orderedBy: string }
  /** Never spread into an answer. */
  admin?: VmAdminRecord
}

export const tables = () => ({
  vms: ofCompany<VmRecord>(),
  computers: ofCompany<ComputerRecord>(),
  pairings: ofCompany<PairingRecord>(),
})
