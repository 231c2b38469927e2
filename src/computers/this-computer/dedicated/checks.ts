// Which checks a dedicated computer shows, how each is worded on its system, and what mends it there.
import type { DedicatedStatus } from '@/core/device/computer-helper'
import { MAC_READINESS_CHECKS } from '@/core/rules/computers/this-computer'
import { lookUp } from '@/core/rules/values'

export type ReadinessRow = (typeof MAC_READINESS_CHECKS)[number]

interface DedicatedCheckGroups {
  required: ReadinessRow[]
  advice: ReadinessRow[]
  autoPending: string[]
  /** The app is too old to complete any check by itself. */
  legacy: boolean
}

export function classifyDedicatedChecks({
  os,
  checks = {},
  auto,
  advisory = [],
}: Partial<DedicatedStatus>): DedicatedCheckGroups {
  const isAdvice = ({ check }: ReadinessRow) => advisory.includes(check)
  const isAuto = ({ check }: ReadinessRow) => auto?.includes(check) === true
  const rows = MAC_READINESS_CHECKS.filter(({ check }) => (os ? check in checks : check !== 'adminSetup')).filter(
    (row) => !(row.check === 'fileVaultOff' && isAdvice(row)),
  )
  return {
    required: rows.filter((row) => !isAuto(row) && !isAdvice(row)),
    advice: rows.filter((row) => !isAuto(row) && isAdvice(row)),
    autoPending: rows.filter((row) => isAuto(row) && checks[row.check] !== true).map(({ check }) => check),
    legacy: !Array.isArray(auto),
  }
}

export const systemOf = ({ os }: Pick<DedicatedStatus, 'os'>) =>
  os === 'win32' ? 'windows' : os === 'linux' ? 'linux' : 'mac'

export function dedicatedCheckKey(dedicated: DedicatedStatus, check: string): string {
  return {
    windows: `computer.dedicated.checkWin.${check}`,
    linux: `computer.dedicated.checkLinux.${check}`,
    mac: `computer.dedicated.check.${check}`,
  }[systemOf(dedicated)]
}

const ADVICE_KEYS = {
  windows: {
    dedicatedUser: 'computer.dedicated.checkWin.adminUserAdvice',
    autoLogin: 'computer.dedicated.checkWin.autoLoginAdvice',
    noSleep: 'computer.dedicated.checkWin.noSleepAdvice',
    noAutoUpdate: 'computer.dedicated.checkWin.noAutoUpdateAdvice',
  },
  linux: {
    dedicatedUser: 'computer.dedicated.checkLinux.adminUser',
    autoLogin: 'computer.dedicated.checkLinux.autoLoginAdvice',
    noSleep: 'computer.dedicated.checkLinux.noSleepAdvice',
    noAutoUpdate: 'computer.dedicated.checkLinux.noAutoUpdateAdvice',
  },
  mac: {
    dedicatedUser: 'computer.dedicated.check.macAdminAdvice',
    autoLogin: 'computer.dedicated.check.macAutoLoginAdvice',
    noSleep: 'computer.dedicated.check.macNoSleepAdvice',
    noAutoUpdate: 'computer.dedicated.check.macNoAutoUpdateAdvice',
  },
}

export function dedicatedAdviceKey(dedicated: DedicatedStatus, check: string): string | null {
  const system = systemOf(dedicated)
  // Older apps don't report `headless`; they make the login advice only on such a computer.
  const headless = dedicated.headless || (!dedicated.auto && dedicated.advisory?.includes('autoLogin'))
  if (system === 'linux' && check === 'autoLogin' && headless) return 'computer.dedicated.checkLinux.autoLoginHeadless'
  return lookUp(ADVICE_KEYS[system], check) ?? null
}

const FIXES = {
  screenFit: { member: 'fixScreenFit', label: 'computer.dedicated.fixScreenFit', only: 'windows' },
  // One administrator's confirmation covers sleep and all the rest, so the app has one member for both.
  admin: { member: 'fixSleep', label: 'computer.dedicated.fixAdmin', only: null },
  screenSaver: { member: 'fixScreenSaver', label: 'computer.dedicated.fix', only: null },
  sleep: { member: 'fixSleep', label: 'computer.dedicated.fixSleep', only: 'mac' },
  loginItem: { member: 'enableLoginItem', label: 'computer.dedicated.fixLoginItem', only: null },
} as const

/** The app's own fix for a failing check, and the pane of the system's settings where a person can mend it. */
export function remediesOf(dedicated: Pick<DedicatedStatus, 'os'>, { check, fix, pane }: ReadinessRow) {
  const system = systemOf(dedicated)
  const own = fix && fix !== 'trial' ? FIXES[fix] : null
  const hasForm = system === 'windows' && (check === 'dedicatedUser' || check === 'autoLogin')
  return { fix: own && (own.only ?? system) === system ? own : null, pane: system === 'linux' || hasForm ? null : pane }
}
