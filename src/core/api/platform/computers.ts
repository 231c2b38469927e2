// A work computer, its virtual machines and its programs, as operators see them.
import type { Iso, Named } from '../common'
import type { ComponentComputer } from './components'
import type { EnterpriseConnection } from './connections'
import type { PlatformComputer } from './fleet'

export interface RuntimeVersions {
  runtimeVersion?: string
  daemonVersion?: string
}

export interface RuntimeStanding {
  reported: RuntimeVersions
  target: RuntimeVersions & { source: 'computer' | 'global' | 'none' }
  global: RuntimeVersions
  override?: RuntimeVersions & { manifestUrl: string; setAt: Iso }
  runtimeBehind: boolean
  runtimeAhead: boolean
  daemonOutdated: boolean
}

export interface OverviewGuest {
  vmId: string
  name: string
  employeeName?: string
  computerId?: string | null
  components: { component: string; installedVersion?: string | null }[]
}

export interface OverviewProgram extends Named {
  distribution: string
  found: boolean | null
  version?: string
  requiredBy: string[]
}

export interface OverviewEmployee extends Named {
  managedBy: string
  configLocked: boolean
  failedRuns7d: number
  lastFailedAt?: Iso
  blueprint?: {
    id: string
    name?: string
    version: number
    status?: string
    granted: boolean
    upgradeTo: { version: number }[]
    pinnedVersion?: number
  }
}

export interface OverviewConnection
  extends Pick<EnterpriseConnection, 'id' | 'name' | 'type' | 'execution' | 'credentialMode'> {
  scope: 'company' | 'employee'
  employees: { name: string }[]
  disabled: boolean
  definition?: { id: string; version: string; upgradable: boolean; latestVersion?: string }
  accountSummary?: { total: number; configured: number; missing: number }
  credential: { configured: boolean; setAt?: Iso }
  lastProbe?: { ok: boolean | null; code?: string; at: Iso }
}

export interface RecentError {
  source: string
  subject: string
  code: string
  detail?: string
  count: number
  at: Iso
}

export interface PlatformComputerOverview {
  computer: Pick<PlatformComputer, 'id' | 'name' | 'kind' | 'revokedAt'> & {
    companyId: string
    enginesReportedAt?: Iso
    daemonSupervised?: boolean
  }
  location?: {
    role: 'computer' | 'host' | 'guest'
    host?: { computerId: string; name: string }
    guests?: OverviewGuest[]
  }
  runtime: RuntimeStanding
  engines: { id: string; version?: string; blockedReason?: string }[]
  programs: { reported: boolean; items: OverviewProgram[] }
  components: (ComponentComputer & { component: string })[]
  employees: OverviewEmployee[]
  connections: OverviewConnection[]
  recentErrors: RecentError[]
}

export interface DedicatedComputerRow {
  computerId: string
  computerName?: string
  agentId: string
  employeeName: string
  assignedAt: Iso
  lastSeenIp?: string
  /** When its credential was seen in two places at once. */
  sharedAlertAt?: Iso
}

export interface VmSize {
  cpus: number
  memoryMib: number
  diskGib: number
}

export interface VmResources extends VmSize {
  maxVms: number
}

export interface SharedBaseReport {
  ok: boolean
  status: string
  maxActiveSlots: number
  issues: string[]
  needsReboot?: boolean
  needsAdmin?: boolean
}

export interface VmHost {
  computerId: string
  name: string
  kind: PlatformComputer['kind']
  reachable: boolean
  reportedAt?: Iso
  /** What it lends. Without it no VM can be opened there. */
  budget?: VmResources
  used: VmResources
  driver?: 'hyper-v' | 'lima'
  reported: {
    cpus?: number
    memoryMib?: number
    diskFreeGib?: number
    lima?: string
    lanAllow?: string[]
    sharedBase?: SharedBaseReport
    adminCredentials?: 1
  }
  macos: { supported: boolean; template?: { state: string; build?: string; error?: string } }
}

export type VmPowerPolicy = 'always_on' | 'on_demand'

export interface EmployeeVm extends VmSize {
  id: string
  employeeName: string
  role?: 'shared_base'
  agentId?: string | null
  software?: string[]
  hostComputerId: string
  hostReachable: boolean
  observedState:
    | 'pending'
    | 'creating'
    | 'stopped'
    | 'starting'
    | 'running'
    | 'stopping'
    | 'deleting'
    | 'deleted'
    | 'error'
    | 'lost'
  desiredState: 'running' | 'stopped' | 'deleted'
  lastError?: string | null
  os: 'linux' | 'macos'
  powerPolicy?: VmPowerPolicy
  idleSleepMinutes?: number
  updates?: { securityUpdatedAt?: Iso; pendingSecurity?: number }
  guestComputerId?: string | null
}

export interface VmSoftwareCatalogue {
  software: { id: string; label: string; sizeMb: number }[]
  /** What every VM carries. */
  base: string[]
}

export interface OpenVmRequest
  extends VmSize,
    Pick<EmployeeVm, 'hostComputerId' | 'powerPolicy' | 'idleSleepMinutes' | 'software'> {
  os?: 'macos'
  blueprintId: string
  version: number
  name: string
  requestId: string
  providerProfile: string | null
  adminSettings?: { username: string; password?: string }
}

export interface LocalProgram extends Named {
  description: string
  macosApp?: string
  bin?: string
  license: string
  credential: string
  distribution: 'system' | 'runtime_pack' | 'component'
  templates: (Named & { version: number; status: string })[]
  computers: { total: number; reporting: number; detected: number }
  platforms?: string[]
}

export interface ProgramCoverage {
  total: number
  reporting: number
  reportedLast24Hours: number
}

export interface ProgramRegistry {
  programs: LocalProgram[]
  coverage?: ProgramCoverage
}
