// Signed software packages that the platform delivers to computers.
import type { Iso, Named, Open } from '../common'

export interface ComponentSummary extends Named {
  stable: string | null
  trial: string | null
  installed: number
  attention: number
}

export interface Build {
  version: string
  platform: string
  arch: string
}

export interface ComponentRelease extends Build {
  archiveSize: number
  status: 'trial' | 'stable' | 'withdrawn'
  withdrawnReason: string | null
  notarized: boolean
  keyId: string
  teamId: string
  /** Whether the snapshot of its tools is in the main repository, and where it differs from the registry. */
  contract: { kept: boolean; issues: string[] }
  manifestUrl: string
  registeredAt: Iso
}

/** A component's version with a version of the software that it operates. */
export interface Combination {
  componentVersion: string
  platform: string
  clientVersion: string
}

export interface CompatRow extends Combination {
  evidenceUrl: string
  createdBy: string
  createdAt: Iso
}

export interface UncoveredCombination extends Omit<Combination, 'componentVersion'> {
  componentVersion: string | null
  computers: number
}

export interface ComponentDelivery {
  action: 'install' | 'disable' | 'updates_off'
  version: string | null
}

export interface NamedComputer {
  computerId: string
  computerName: string
  companyName: string
}

export interface ComponentComputer extends NamedComputer {
  companyId: string
  platform: string | null
  arch: string | null
  clientVersion: string | null
  installedVersion: string | null
  targetVersion: string | null
  targetSetAt: Iso | null
  targetNote: string | null
  state: Open<'idle'> | null
  stateDetail: string | null
  reportedAt: Iso | null
  delivery?: ComponentDelivery
  compatible?: boolean | null
}

export interface ComponentDetail {
  name: string
  releases: ComponentRelease[]
  compat: CompatRow[]
  computers: ComponentComputer[]
  uncoveredClientVersions: UncoveredCombination[]
}

export interface PreflightCheck {
  computerId: string
  verdict: 'ok' | 'warn' | 'refuse'
  reasons: string[]
}

export interface WithdrawalImpact extends NamedComputer {
  action: 'rollback' | 'disable' | 'updates_off' | 'unchanged'
  nextVersion: string | null
  targetVersion: string | null
}

export interface WithdrawalPreview {
  computers: WithdrawalImpact[]
  compatibility: { clientVersions: string[]; remainingArchitectures: string[]; affectedComputers: NamedComputer[] }
}
