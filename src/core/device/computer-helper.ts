// The desktop app installs, pairs and runs this computer's agent host. This is its side of the bridge.

import type { VmResources, VmSize } from '../api/platform/computers'

export interface HelperConflict {
  legacyService?: boolean
  foreignDaemon?: boolean
  unmanagedPairingServer?: string | null
}

export interface DedicatedStatus {
  /** The platform assigned this computer to one employee. */
  dedicated: boolean
  /** The desktop is handed to that employee. */
  enabled: boolean
  ready: boolean
  needsDesktop?: boolean
  employeeName?: string
  /** Older reports from macOS name none. */
  os?: string
  headless?: boolean
  checks?: Record<string, boolean>
  /** The checks that the app completes by itself. */
  auto?: string[]
  advisory?: string[]
  display?: { width: number; height: number }
  relaunchNeeded?: boolean
  trialAlert?: boolean
}

interface SharedBaseSettings extends VmSize {
  enabled: boolean
  idleStopMs: number
}

export interface MacVmTemplate {
  state: 'none' | 'building' | 'failed' | 'awaiting_grant' | 'ready'
  build?: string
  error?: string
  admin?: { user: string; password: string }
}

export interface VmHostStatus {
  enabled: boolean
  running: boolean
  os: string
  cpus: number
  memoryMib: number
  budget?: VmResources
  lanAllow?: string[]
  limaInstalled?: boolean
  hyperv?: { available: boolean; member: boolean; active: boolean }
  error?: string
  macTemplate?: MacVmTemplate
  sharedBase?: Partial<SharedBaseSettings>
  intranetMirror?: string
}

export interface SharedBasePrecheck {
  installed?: boolean
  error?: string
  ok?: boolean
  compact?: { ok?: boolean; backend?: string; maxActiveSlots?: number; needsAdmin?: boolean; needsReboot?: boolean }
  precheck?: {
    recommendedShape?: Partial<VmSize>
    issues?: { message?: string; remediation?: string }[]
    enableCommand?: string
  }
}

export type LinuxSlotsCheck = Partial<
  Record<'supported' | 'ready' | 'desktopDeps' | 'helperInstalled' | 'helperCurrent' | 'sudoers' | 'canRun', boolean>
>

export type ComputerPurpose = 'workspace' | 'host'

export interface ComputerHelperStatus {
  supported: boolean
  installed: boolean
  paired: boolean
  consentRecorded: boolean
  running: boolean
  hostSupported?: boolean
  restarting?: boolean
  error?: string | null
  computerId?: string | null
  companyId?: string | null
  purpose?: ComputerPurpose | null
  hostMode?: boolean
  handedOverTo?: string | null
  hostName?: string
  runtimeVersion?: string | null
  daemonVersion?: string | null
  expectedRuntimeVersion?: string | null
  updateAvailable?: boolean
  runtimeDamaged?: boolean
  bundledRuntime?: boolean
  autoUpdate?: { state: 'downloading' | 'waiting' | 'updating' | 'failed'; targetVersion?: string; error?: string }
  rollbackVersion?: string | null
  localLibrarySha256?: string | null
  logPath?: string
  conflict?: HelperConflict | null
  dedicated?: DedicatedStatus | null
  vmHost?: VmHostStatus | null
}

interface ProbeResult {
  node: string
  daemon: string
  tvh: string
}

export interface ConnectRequest {
  serverUrl: string
  token?: string
  companyId?: string
  code: string
  adoptExisting: boolean
  modelSource: 'platform' | 'byok'
}

/** An action may answer with the status that it led to. */
type Action<Request = void> = (request: Request) => Promise<ComputerHelperStatus | null | undefined>

export interface ComputerHelper {
  status(): Promise<ComputerHelperStatus>
  probe(): Promise<ProbeResult>
  installBundled: Action
  /** Lets the person pick an offline runtime package. */
  install: Action
  replaceLibrary: Action
  updateRuntime: Action<{ serverUrl: string }>
  checkRuntimeUpdate: Action<{ serverUrl: string }>
  rollbackRuntime: Action
  connect: Action<ConnectRequest>
  takeOver?: Action<{ replacePairing: boolean }>
  stop: Action
  restore: Action
  unpair: Action<{ token: string; companyId: string }>
  setHostMode(request: { enabled: boolean }): Promise<unknown>
  setPurpose?(request: { purpose: ComputerPurpose }): Promise<unknown>
  relaunch?(): Promise<unknown>

  setDedicatedDesktop?: Action<{ enabled: boolean }>
  createEmployeeUser?: Action<{ name: string; password: string }>
  enableAutoLogon?: Action<{ password: string }>
  fixScreenFit?: Action
  fixSleep?: Action
  fixScreenSaver?: Action
  enableLoginItem?: Action
  dedicatedTrial?: Action
  openDedicatedSetting?: Action<{ pane: string }>

  setVmHost?: Action<{ enabled: boolean; budget?: VmResources; lanAllow?: string[] }>
  setSharedBase?: Action<{ sharedBase: SharedBaseSettings; intranetMirror: string | null }>
  sharedBasePrecheck?(): Promise<SharedBasePrecheck>
  checkLinuxSlots?(): Promise<LinuxSlotsCheck>
  installLinuxSlots?(): Promise<LinuxSlotsCheck | null | undefined>
}
