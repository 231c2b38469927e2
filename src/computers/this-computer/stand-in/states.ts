// What the desktop app can report of its computer, on each system.
import type { ComputerHelperStatus, DedicatedStatus, MacVmTemplate, VmHostStatus } from '@/core/device/computer-helper'

export const SYSTEMS = ['darwin', 'win32', 'linux'] as const
export type System = (typeof SYSTEMS)[number]

export const INSTALLED = { installed: true, runtimeVersion: '2.8.1', daemonVersion: '1.0.69' }

const HOST_NAMES = { darwin: 'Studio Mac mini', win32: 'FRONT-DESK-PC', linux: 'kiln-room' }
const LOG_PATHS = {
  darwin: '~/Library/Logs/Kovra/computer.log',
  win32: 'C:\\Users\\kovra\\AppData\\Local\\Kovra\\computer.log',
  linux: '~/.local/state/kovra/computer.log',
}

const failing = (...names: string[]) => Object.fromEntries(names.map((name) => [name, false]))
const EVERYWHERE = failing('dedicatedUser', 'autoLogin', 'loginItem', 'noSleep', 'noAutoUpdate')
const READINESS: Record<System, Partial<DedicatedStatus>> = {
  darwin: {
    checks: {
      ...EVERYWHERE,
      ...failing('fileVaultOff', 'noScreenSaver', 'screen', 'input', 'trial', 'screenFit'),
      dedicatedUser: true,
    },
    auto: ['loginItem', 'noScreenSaver'],
    advisory: ['fileVaultOff', 'noAutoUpdate', 'screenFit'],
  },
  win32: {
    checks: { ...EVERYWHERE, ...failing('noScreenSaver', 'adminSetup', 'screenFit') },
    auto: ['loginItem', 'noScreenSaver'],
    advisory: ['noSleep', 'noAutoUpdate', 'screenFit'],
  },
  linux: {
    checks: { ...EVERYWHERE, ...failing('adminSetup') },
    auto: ['loginItem'],
    advisory: ['dedicatedUser', 'autoLogin', 'noSleep', 'noAutoUpdate'],
  },
}

export function helperStates(os: System) {
  const fresh: ComputerHelperStatus = {
    supported: true,
    installed: false,
    paired: false,
    consentRecorded: false,
    running: false,
    hostName: HOST_NAMES[os],
    logPath: LOG_PATHS[os],
  }
  const installed = { ...fresh, ...INSTALLED }
  const running = { ...installed, paired: true, consentRecorded: true, running: true, computerId: 'pc-here' }
  const paused = { ...running, running: false }
  const updating = (state: NonNullable<ComputerHelperStatus['autoUpdate']>['state'], error?: string) => ({
    ...running,
    updateAvailable: true,
    autoUpdate: { state, targetVersion: '2.9.0', error },
  })
  const dedicated = (more?: Partial<DedicatedStatus>) => ({
    ...running,
    dedicated: {
      dedicated: true,
      enabled: false,
      ready: false,
      employeeName: 'Juniper',
      os,
      display: { width: 2560, height: 1440 },
      ...READINESS[os],
      ...more,
    },
  })
  const lending = (more?: Partial<VmHostStatus>) => ({
    ...running,
    vmHost: {
      enabled: false,
      running: false,
      os,
      cpus: 16,
      memoryMib: 32_768,
      lanAllow: [],
      limaInstalled: true,
      ...more,
    },
  })
  const template = (macTemplate: MacVmTemplate) =>
    lending({
      enabled: true,
      running: true,
      lanAllow: ['192.168.1.20:8080'],
      macTemplate: { build: '15.3', ...macTemplate },
    })

  return {
    'no answer yet': null,
    unsupported: { ...fresh, supported: false },
    'no host here': { ...fresh, hostSupported: false },
    'handed over': { ...fresh, handedOverTo: 'kovra' },
    'not installed': fresh,
    'not installed, to download': { ...fresh, bundledRuntime: false },
    installed,
    'takeover of a service': { ...installed, conflict: { legacyService: true } },
    'takeover of a process': { ...paused, conflict: { foreignDaemon: true } },
    'takeover of a pairing': { ...installed, conflict: { unmanagedPairingServer: 'https://kovra.other.example' } },
    running,
    paused: { ...paused, rollbackVersion: '2.7.4', localLibrarySha256: '9f2c41d7e0b86a35' },
    recovering: { ...paused, restarting: true },
    'paused with an error': { ...paused, error: 'The employee program ended with status 1' },
    'update available': { ...running, updateAvailable: true, expectedRuntimeVersion: '2.9.0' },
    'update downloading': updating('downloading'),
    'update waiting': updating('waiting'),
    updating: updating('updating'),
    'update failed': updating('failed', 'The download was cut off'),
    'runtime damaged': { ...running, runtimeDamaged: true },
    dedicated: dedicated(),
    'dedicated, system asks': dedicated({ relaunchNeeded: true, trialAlert: true }),
    'dedicated, accounts as advice': dedicated({ advisory: ['dedicatedUser', 'autoLogin'], headless: os === 'linux' }),
    'dedicated, older app': dedicated({ auto: undefined, advisory: undefined, trialAlert: true }),
    'dedicated, handed over': dedicated({
      enabled: true,
      ready: true,
      checks: Object.fromEntries(Object.keys(READINESS[os].checks ?? {}).map((check) => [check, true])),
    }),
    'dedicated, command line': dedicated({ needsDesktop: false }),
    'VM host off': lending(),
    'VM host lacking parts': lending({
      limaInstalled: false,
      hyperv: { available: false, member: false, active: false },
    }),
    'VM host stopped': lending({
      enabled: true,
      error: 'Not enough free disk space',
      hyperv: { available: true, member: true, active: false },
    }),
    'template building': template({ state: 'building' }),
    'template failed': template({ state: 'failed', error: 'The installer could not be verified' }),
    'template awaiting grant': template({
      state: 'awaiting_grant',
      admin: { user: 'kovra-admin', password: 'example-only' },
    }),
    'template ready': template({ state: 'ready' }),
    'shared base': lending({
      sharedBase: { enabled: true, cpus: 4, memoryMib: 8192, diskGib: 64, idleStopMs: 900_000 },
    }),
  } satisfies Record<string, ComputerHelperStatus | null>
}

export type StateName = keyof ReturnType<typeof helperStates>
