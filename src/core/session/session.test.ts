// @vitest-environment happy-dom
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import type { CompanyMembership } from '../api/account/account'
import { usePairingCode } from './pairing-code'
import { onContextChange, PLACEHOLDER_USER, runIfContextUnchanged, useSession } from './session'

const ada = { id: 'ada', email: 'ada@a.example', name: 'Ada' }
const companies = (ids: string) => [...ids].map((id): CompanyMembership => ({ id, name: id, slug: id, role: 'member' }))
const session = () => useSession.getState()

function heardChanges() {
  const heard = vi.fn()
  onTestFinished(onContextChange(heard))
  return () =>
    heard.mock.calls.map(([change]) =>
      Object.keys(change)
        .filter((key) => change[key])
        .join(),
    )
}

beforeEach(() => session().clear())

test.each([
  ["the device's choice wins over the server's", 'B', 'A', 'AB', 'B'],
  ['a company that was left gives way to the suggested one', 'X', 'B', 'AB', 'B'],
  ['without a hint, the first', null, null, 'CD', 'C'],
  ['no company, no stored key', 'X', 'X', '', null],
])('%s', (_, stored, suggested, memberships, active) => {
  if (stored) localStorage.setItem('mirvox.auth.company', stored)
  session().setMe(ada, companies(memberships), suggested)
  expect([session().activeCompanyId, localStorage.getItem('mirvox.auth.company')]).toEqual([active, active])
})

test('only a real change of person or company is announced', () => {
  session().setSession('t', PLACEHOLDER_USER, 'A')
  session().setMe(ada, companies('ABC'), 'A')
  const changes = heardChanges()
  session().setMe(ada, companies('ABC'), 'B')
  session().setActiveCompany('A')
  session().setUserName('Ada L.')
  expect(session().removeCompany('X', null)).toBe(false)
  expect(changes()).toEqual([])

  session().removeCompany('A', 'gone')
  expect(session().activeCompanyId).toBe('B')
  session().setSession('another person', PLACEHOLDER_USER, 'B')
  expect(session().companies).toEqual([])
  session().clear('expired')
  session().clear()
  expect(changes()).toEqual(['companyChanged', 'userChanged', 'userChanged,companyChanged', 'userChanged,signedOut'])
})

test('answers and pairing codes that were asked for another company are dropped', async () => {
  session().setMe(ada, companies('AB'), 'A')
  const apply = vi.fn()
  const applied = runIfContextUnchanged(async () => 'of A', apply)
  const version = usePairingCode.getState().beginRequest('A')
  session().setActiveCompany('B')
  session().setActiveCompany('A')
  usePairingCode.getState().setCodeIfCurrent('A', version, '123')
  expect(await applied).toBe(false)
  expect(apply).not.toHaveBeenCalled()
  expect(usePairingCode.getState().code).toBeNull()
})
