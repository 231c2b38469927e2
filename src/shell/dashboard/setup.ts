// What a new company still has to do before its digital employees can work.
import type { DashboardSetup } from '@/core/api/company/dashboard'
import { IS_DESKTOP_SHELL } from '@/core/device/surface'
import type { Translate } from '@/core/i18n'
import type { NavPage } from '@/core/navigation/pages'
import { adminTabPage } from '@/core/rules/company/admin-tabs'
import { isCompanyManager } from '@/core/rules/company/roles'
import { oneOf } from '@/core/rules/values'

export interface SetupStep {
  key: 'computer' | 'employee' | 'invite' | 'wait'
  done: boolean
  go: NavPage | null
}

const computerCount = ({ computers }: DashboardSetup) => computers.own + computers.hosted
const memberCount = ({ members }: DashboardSetup) => members ?? 1

export const needsSetupChecklist = (setup?: DashboardSetup | null) => Boolean(setup && !setup.ready)

/** The server's status decides; the client knows no threshold. */
export const platformModelWarning = (setup?: DashboardSetup | null) =>
  setup?.platformModel?.enabled ? oneOf(['low', 'exhausted'] as const, setup.platformModel.status, null) : null

export function setupSteps(role: string, setup: DashboardSetup, canHire: boolean, mobile = false): SetupStep[] {
  if (!isCompanyManager(role)) return [{ key: 'wait', done: false, go: null }]
  return [
    { key: 'computer', done: computerCount(setup) > 0, go: adminTabPage('runtime', mobile) },
    { key: 'employee', done: setup.employees > 0, go: canHire ? { name: 'employees' } : null },
    // On a phone the workspace's menu, which invites too, stands on one's own page.
    {
      key: 'invite',
      done: memberCount(setup) > 1,
      go: adminTabPage('policies', mobile) ?? { name: 'mirvox', view: 'me' },
    },
  ]
}

export function setupStepHint(
  { key, done }: SetupStep,
  setup: DashboardSetup,
  t: Translate,
  canHire: boolean,
  selfServe: boolean,
): string {
  if (key === 'computer') {
    if (done) return t('setup.step.computerDone', { n: computerCount(setup), online: setup.computers.online })
    return t(IS_DESKTOP_SHELL ? 'setup.step.computerHint' : 'setup.step.computerHintWeb')
  }
  if (key === 'employee') {
    if (done) return t('setup.step.employeeDone', { n: setup.employees })
    if (selfServe) return t('setup.step.employeeHintSelfServe')
    return t(canHire ? 'setup.step.employeeHintSelf' : 'emp.platformOnly')
  }
  return done ? t('setup.step.inviteDone', { n: memberCount(setup) }) : t('setup.step.inviteHint')
}
