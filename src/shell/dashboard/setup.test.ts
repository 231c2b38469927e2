import { expect, test } from 'vitest'
import type { DashboardSetup } from '@/core/api/company/dashboard'
import type { Translate } from '@/core/i18n'
import { platformModelWarning, setupStepHint, setupSteps } from './setup'

const BARE: DashboardSetup = { ready: false, computers: { own: 0, hosted: 0, online: 0 }, employees: 0 }
const keyOnly = ((key: string) => key) as Translate

test.each<[string, Partial<DashboardSetup>, string[]]>([
  ['member', { employees: 2 }, ['wait']],
  ['owner', {}, ['computer', 'employee', 'invite']],
  ['admin', { computers: { own: 0, hosted: 1, online: 0 }, members: 1 }, ['employee', 'invite']],
  ['owner', { employees: 1, members: 2 }, ['computer']],
])('a company’s %s with %o still has to do %o', (role, setup, open) => {
  const steps = setupSteps(role, { ...BARE, ...setup }, true)
  expect(steps.filter(({ done }) => !done).map(({ key }) => key)).toEqual(open)
})

test.each([
  [false, false, 'emp.platformOnly'],
  [true, false, 'setup.step.employeeHintSelf'],
  [false, true, 'setup.step.employeeHintSelfServe'],
])('only who may hire (%s, self-serve %s) is sent to do so', (canHire, selfServe, hint) => {
  const [, step] = setupSteps('owner', BARE, canHire || selfServe)
  expect(step && setupStepHint(step, BARE, keyOnly, canHire, selfServe)).toBe(hint)
  expect(step?.go !== null).toBe(canHire || selfServe)
})

test('on a phone no step leads to a section that only the wide console has', () => {
  const pages = setupSteps('owner', BARE, true, true).map(({ go }) => go?.name)
  expect(pages).toEqual([undefined, 'employees', 'mirvox'])
})

test.each([
  [{ enabled: true, status: 'exhausted' }, 'exhausted'],
  [{ enabled: true, status: 'ok' }, null],
  [{ enabled: false, status: 'low' }, null],
  [undefined, null],
] as const)('the wallet %o warns "%s", also in a company that is ready', (platformModel, warning) => {
  expect(platformModelWarning({ ...BARE, ready: true, platformModel })).toBe(warning)
})
