import { expect, test } from 'vitest'
import { useLocale } from '@/core/i18n'
import { classifyDedicatedChecks, dedicatedAdviceKey, type ReadinessRow, remediesOf } from './dedicated/checks'
import {
  linuxSlotsSummary,
  parseLanAllow,
  sharedBasePrecheckSummary,
  startingBase,
  startingBudget,
} from './lending/resources'
import { classifyTakeover, runtimeUpdateStatus } from './setup-rules'

useLocale.setState({ locale: 'zh-CN' })

const SERVER = 'https://kovra.example'

test.each([
  [null, { kind: 'none', adoptExisting: false }],
  [{ unmanagedPairingServer: `${SERVER}/api` }, { kind: 'none', adoptExisting: true }],
  [
    { unmanagedPairingServer: SERVER, foreignDaemon: true },
    { kind: 'takeover', replacePairingFor: null },
  ],
  [
    { unmanagedPairingServer: 'https://other.example' },
    { kind: 'takeover', replacePairingFor: 'https://other.example' },
  ],
  [{ unmanagedPairingServer: 'no address' }, { kind: 'takeover', replacePairingFor: 'no address' }],
])('an earlier setup %j is adopted or taken over', (conflict, plan) => {
  expect(classifyTakeover(conflict, SERVER)).toMatchObject(plan)
})

test.each([
  [
    { updateAvailable: true, expectedRuntimeVersion: '3', autoUpdate: { state: 'failed' as const } },
    'host.runtimeFailed',
    true,
  ],
  [{ updateAvailable: true, expectedRuntimeVersion: '3', runtimeDamaged: true }, 'host.runtimePending', false],
  [{ updateAvailable: true, runtimeDamaged: true }, 'host.runtimeDamaged', true],
  [null, 'host.runtimeLatest', false],
])('the runtime %j reads %s', (status, key, attention) => {
  expect(runtimeUpdateStatus(status)).toMatchObject({ key, attention })
})

test('checks are required, advice, or done by the app; an old report from a Mac shows all but one', () => {
  const names = (rows: ReadinessRow[]) => rows.map(({ check }) => check)
  const checks = {
    adminSetup: false,
    noSleep: false,
    fileVaultOff: false,
    loginItem: false,
    trial: true,
    autoLogin: false,
  }
  const groups = classifyDedicatedChecks({
    os: 'win32',
    checks,
    auto: ['loginItem', 'trial'],
    advisory: ['noSleep', 'fileVaultOff'],
  })
  expect([names(groups.required), names(groups.advice), groups.autoPending]).toEqual([
    ['autoLogin', 'adminSetup'],
    ['noSleep'],
    ['loginItem'],
  ])

  const old = classifyDedicatedChecks({ checks })
  expect([old.legacy, old.required.length, names(old.required).includes('adminSetup')]).toEqual([true, 11, false])
})

test('each system offers its own remedies and advice', () => {
  const sleep = { check: 'noSleep', pane: 'energy', fix: 'sleep' } as const
  expect(remediesOf({}, sleep)).toMatchObject({ fix: { member: 'fixSleep' }, pane: 'energy' })
  expect(remediesOf({ os: 'win32' }, sleep)).toEqual({ fix: null, pane: 'energy' })
  expect(remediesOf({ os: 'linux' }, sleep)).toEqual({ fix: null, pane: null })
  expect(remediesOf({ os: 'win32' }, { check: 'autoLogin', pane: 'users', fix: null }).pane).toBeNull()

  const linux = { dedicated: true, enabled: false, ready: false, os: 'linux', advisory: ['autoLogin'] }
  expect(dedicatedAdviceKey(linux, 'autoLogin')).toMatch(/autoLoginHeadless$/)
  expect(dedicatedAdviceKey({ ...linux, auto: [] }, 'autoLogin')).toMatch(/autoLoginAdvice$/)
})

test('the forms start from a share of the machine, and read addresses however they are separated', () => {
  expect(startingBudget({ cpus: 16, memoryMib: 32_768 })).toEqual({ cpus: 8, memory: 16, disk: 120, maxVms: 2 })
  expect(startingBase({ cpus: 16, memoryMib: 32_768 })).toEqual({ cpus: 4, memory: 8, disk: 32, idleMinutes: 30 })
  expect(startingBase({ sharedBase: { idleStopMs: 1000 } })).toEqual({ cpus: 2, memory: 2, disk: 32, idleMinutes: 1 })
  expect(parseLanAllow('10.0.0.1:80，10.0.0.2:80\r\n\n 10.0.0.3:80 ')).toEqual([
    '10.0.0.1:80',
    '10.0.0.2:80',
    '10.0.0.3:80',
  ])
})

test('a precheck and a check of the slots say what is missing', () => {
  const compact = { ok: false, backend: 'wsl2', maxActiveSlots: 4, needsAdmin: true, needsReboot: true }
  const precheck = {
    recommendedShape: { cpus: 4, memoryMib: 8000 },
    issues: [{ message: '甲', remediation: '乙' }, {}],
  }
  expect(sharedBasePrecheckSummary({ installed: true, ok: true, compact, precheck })).toEqual({
    tone: 'amber',
    headline: '需要处理 · Windows 共享底座（WSL2） · 最多 4 并发工位（需管理员权限，启用后需重启）',
    details: ['推荐底座规格：4 核 · 8 GiB 内存 · 32 GiB 磁盘', '甲 乙'],
    enableCommand: null,
  })
  expect(sharedBasePrecheckSummary({ installed: true, ok: true })?.headline).toBe('预检通过 · 共享底座')
  expect(linuxSlotsSummary({ helperInstalled: true, helperCurrent: true, sudoers: true, canRun: false })).toBe(
    '待补齐：sudoers 授权未生效',
  )
})
