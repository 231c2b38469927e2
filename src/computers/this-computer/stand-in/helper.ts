// The desktop app's helper, played for the gallery and the journeys. It installs nothing; its pairing is real.
import type { ComputerHelper, ComputerHelperStatus, DedicatedStatus, VmHostStatus } from '@/core/device/computer-helper'
import { classifyDedicatedChecks } from '../dedicated/checks'
import { callServer, pairRuntime, type SimulatedRuntime } from './runtime'
import { INSTALLED, type System } from './states'

const CHECKS_BY_PANE: Record<string, string[]> = {
  users: ['dedicatedUser', 'autoLogin'],
  fileVault: ['fileVaultOff'],
  energy: ['noSleep'],
  lock: ['noScreenSaver'],
  softwareUpdate: ['noAutoUpdate'],
  display: ['screenFit'],
}
const BACKENDS = { darwin: 'lima', win32: 'wsl2', linux: 'native_linux' }

/** With `first` null it never answers. `server` stands in for the empty address of a client that is served by its server. */
export function createHelperStandIn(os: System, first: ComputerHelperStatus | null, server: string) {
  let status = first as ComputerHelperStatus
  let runtime: SimulatedRuntime | undefined
  let slotsInstalled = false

  async function change(changes: Partial<ComputerHelperStatus>) {
    status = { ...status, ...changes }
    return status
  }
  async function setRunning(running: boolean) {
    await runtime?.setRunning(running)
    return change({ running, error: null, restarting: false })
  }
  function changeDedicated(changes: Partial<DedicatedStatus>) {
    const dedicated = { ...status.dedicated, ...changes } as DedicatedStatus
    const ready = classifyDedicatedChecks(dedicated).required.every(({ check }) => dedicated.checks?.[check])
    return change({ dedicated: { ...dedicated, ready } })
  }
  function pass(...names: string[]) {
    const checks = Object.entries(status.dedicated?.checks ?? {}).map(([name, done]) => [
      name,
      done || names.includes(name),
    ])
    return changeDedicated({ checks: Object.fromEntries(checks) })
  }
  const changeHost = (changes: Partial<VmHostStatus>) =>
    change({ vmHost: { ...status.vmHost, ...changes } as VmHostStatus })
  function slots() {
    const done = slotsInstalled
    return {
      supported: os === 'linux',
      ready: done,
      desktopDeps: true,
      helperInstalled: done,
      helperCurrent: done,
      sudoers: done,
      canRun: done,
    }
  }

  const helper: Required<ComputerHelper> = {
    status: async () => status ?? new Promise(() => {}),
    probe: async () => ({ node: '22.11.0', daemon: INSTALLED.daemonVersion, tvh: '0.9.3' }),
    installBundled: () => change(INSTALLED),
    install: () => change(INSTALLED),
    replaceLibrary: () => change({ localLibrarySha256: '41be07c9a3d5f218' }),
    checkRuntimeUpdate: () => change({}),
    updateRuntime: () =>
      change({
        ...INSTALLED,
        runtimeVersion: '2.9.0',
        updateAvailable: false,
        runtimeDamaged: false,
        autoUpdate: undefined,
      }),
    rollbackRuntime: () => change({ runtimeVersion: status.rollbackVersion, rollbackVersion: null }),

    async connect({ serverUrl, code, companyId }) {
      if (code)
        runtime = await pairRuntime(serverUrl || server, { code, name: status.hostName ?? os, os, supervised: true })
      return change({
        paired: true,
        consentRecorded: true,
        running: true,
        companyId,
        computerId: runtime?.computerId ?? status.computerId,
      })
    },
    takeOver: () => change({ conflict: null }),
    stop: () => setRunning(false),
    restore: () => setRunning(true),
    async unpair({ token, companyId }) {
      const headers = { authorization: `Bearer ${token}`, 'x-company-id': companyId }
      if (runtime) await callServer(server, `/computers/${runtime.computerId}`, { method: 'DELETE', headers })
      await setRunning(false)
      return change({ paired: false, consentRecorded: false, computerId: null })
    },
    setHostMode: ({ enabled }) => change({ hostMode: enabled }),
    setPurpose: ({ purpose }) => change({ purpose }),
    relaunch: () => changeDedicated({ relaunchNeeded: false }),

    async setDedicatedDesktop({ enabled }) {
      if (enabled) await pass(...(status.dedicated?.auto ?? []))
      return changeDedicated({ enabled })
    },
    createEmployeeUser: () => pass('dedicatedUser'),
    enableAutoLogon: () => pass('autoLogin'),
    fixScreenFit: () => pass('screenFit'),
    fixSleep: () => pass('noSleep', 'adminSetup'),
    fixScreenSaver: () => pass('noScreenSaver'),
    enableLoginItem: () => pass('loginItem'),
    dedicatedTrial: () => pass('trial'),
    // As if the person had set it right there and then.
    openDedicatedSetting: ({ pane }) => pass(...(CHECKS_BY_PANE[pane] ?? [pane])),

    setVmHost: (settings) => changeHost({ ...settings, running: settings.enabled }),
    setSharedBase: ({ sharedBase, intranetMirror }) =>
      changeHost({ sharedBase, intranetMirror: intranetMirror ?? undefined }),
    sharedBasePrecheck: async () => ({
      installed: status.installed,
      compact: {
        ok: os !== 'win32',
        backend: BACKENDS[os],
        maxActiveSlots: 4,
        needsAdmin: os === 'win32',
        needsReboot: os === 'win32',
      },
      precheck: {
        recommendedShape: { cpus: 4, memoryMib: 8192 },
        ...(os === 'win32' && {
          issues: [{ message: '尚未启用 WSL2。', remediation: '请以管理员身份运行下面的命令。' }],
          enableCommand: 'wsl --install --no-distribution',
        }),
      },
    }),
    checkLinuxSlots: async () => slots(),
    async installLinuxSlots() {
      slotsInstalled = true
      return slots()
    },
  }

  return { helper, quit: async () => void (await runtime?.setRunning(false)) }
}
