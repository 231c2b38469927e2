import type { Iso } from '@/core/api/common'
import type { DetectedEngine, EngineDefaults } from '@/core/api/computers/computers'
import { type OfCompany, ofCompany } from '../store/tables'

export interface Placement {
  role: 'shared_base' | 'vm_guest' | 'dedicated' | 'vm_host'
  /** The machine that a shared base or a guest runs on. */
  hostComputerId?: string
  /** The only employee who may work on it. */
  exclusiveAgentId?: string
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
  /** Of the key that its runtime reports with. The examples have no runtime, and stay as they are. */
  keyHash?: string
  engineDefaults?: EngineDefaults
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

export const tables = () => ({
  computers: ofCompany<ComputerRecord>(),
  pairings: ofCompany<PairingRecord>(),
})

declare module '../store/tables' {
  interface Tables extends ReturnType<typeof tables> {}
}
