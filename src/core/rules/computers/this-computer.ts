// Inside the desktop app, the computer that it runs on can become one of the company's work computers.
import type { ComputerHelperStatus } from '../../device/computer-helper'
import { isCompanyManager } from '../company/roles'
import type { Tone } from '../tone'

export const COMPUTER_MODES = ['workspace', 'runtime', 'host'] as const
export type ComputerMode = (typeof COMPUTER_MODES)[number]

export const computerModesFor = (runtimeSupported: boolean): readonly ComputerMode[] =>
  runtimeSupported ? COMPUTER_MODES : ['workspace']

interface ModeChoiceFacts {
  localRuntimeManagement: boolean
  dedicatedHost: boolean
  role: string | null | undefined
  computersLoaded: boolean
  hasOwnComputer: boolean
  modeChosen: boolean
}

/** Asked once of an owner or admin in the desktop app, while the company has no computer of its own. */
export const needsComputerModeChoice = (facts: ModeChoiceFacts) =>
  facts.localRuntimeManagement &&
  !facts.dedicatedHost &&
  isCompanyManager(facts.role) &&
  facts.computersLoaded &&
  !facts.hasOwnComputer &&
  !facts.modeChosen

/** Whoever sits at a dedicated computer may manage it, unless they have shown themselves to be a plain member. */
export const canManageHost = (signedIn: boolean, role: string | undefined) => !signedIn || isCompanyManager(role)

export const COMPUTER_HELPER_STATE_KEYS = {
  loading: 'computer.state.loading',
  unsupported: 'computer.state.unsupported',
  'not-installed': 'computer.state.notInstalled',
  installed: 'computer.state.installed',
  starting: 'computer.state.starting',
  online: 'computer.state.online',
  running: 'computer.state.running',
  paused: 'computer.state.paused',
} as const

export type ComputerHelperState = keyof typeof COMPUTER_HELPER_STATE_KEYS

export const COMPUTER_HELPER_STATE_TONES: Record<ComputerHelperState, Tone> = {
  loading: 'gray',
  unsupported: 'gray',
  'not-installed': 'gray',
  installed: 'amber',
  starting: 'cyan',
  online: 'green',
  running: 'green',
  paused: 'amber',
}

const SETUP: Record<ComputerHelperState, { step: 1 | 2 | 3; action?: 'install' | 'connect' | 'pause' | 'resume' }> = {
  loading: { step: 1 },
  unsupported: { step: 1 },
  'not-installed': { step: 1, action: 'install' },
  installed: { step: 2, action: 'connect' },
  starting: { step: 3 },
  online: { step: 3, action: 'pause' },
  running: { step: 3, action: 'pause' },
  paused: { step: 3, action: 'resume' },
}

export const computerHelperAction = (state: ComputerHelperState) => SETUP[state].action ?? null
export const computerHelperStep = (state: ComputerHelperState) => SETUP[state].step

/** `online` is what the server says of this computer, and `null` while nobody is signed in to ask it. */
export function computerHelperState({
  status,
  online,
}: {
  status: ComputerHelperStatus | null
  online: boolean | null
}): ComputerHelperState {
  if (!status) return 'loading'
  if (!status.supported) return 'unsupported'
  if (!status.installed) return 'not-installed'
  if (!status.paired || !status.consentRecorded) return 'installed'
  if (!status.running) return 'paused'
  if (online === null) return 'running'
  return online ? 'online' : 'starting'
}

export const computerHelperHasError = (status: ComputerHelperStatus | null) => Boolean(status?.error && !status.running)

export type HostRuntimeStatus = 'running' | 'starting' | 'updating' | 'paused' | 'error'

export const HOST_RUNTIME_TONES: Record<HostRuntimeStatus, Tone> = {
  running: 'green',
  starting: 'cyan',
  updating: 'cyan',
  paused: 'amber',
  error: 'red',
}

/** Nothing until the computer is set up. */
export function hostRuntimeStatus(
  state: ComputerHelperState,
  status: ComputerHelperStatus | null,
): HostRuntimeStatus | null {
  if (computerHelperStep(state) < 3) return null
  if (status?.autoUpdate?.state === 'updating') return 'updating'
  if (state === 'paused') return computerHelperHasError(status) ? 'error' : 'paused'
  return state === 'starting' ? 'starting' : 'running'
}

/** What a computer that is dedicated to an employee must pass: each with its settings pane and the app's own fix. */
export const MAC_READINESS_CHECKS = [
  { check: 'dedicatedUser', pane: 'users', fix: null },
  { check: 'autoLogin', pane: 'users', fix: null },
  { check: 'loginItem', pane: null, fix: 'loginItem' },
  { check: 'fileVaultOff', pane: 'fileVault', fix: null },
  { check: 'noSleep', pane: 'energy', fix: 'sleep' },
  { check: 'noScreenSaver', pane: 'lock', fix: 'screenSaver' },
  { check: 'noAutoUpdate', pane: 'softwareUpdate', fix: null },
  { check: 'screen', pane: 'screen', fix: null },
  { check: 'input', pane: 'input', fix: null },
  { check: 'trial', pane: null, fix: 'trial' },
  { check: 'adminSetup', pane: null, fix: 'admin' },
  { check: 'screenFit', pane: 'display', fix: 'screenFit' },
] as const

export const SHARED_BASE_BACKENDS = [
  'lima',
  'native_linux',
  'wsl2',
  'hyperv_shared_base',
  'directory_fallback',
  'unsupported',
] as const
