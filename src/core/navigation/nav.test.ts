import { beforeEach, expect, onTestFinished, test } from 'vitest'
import { useSession } from '../session/session'
import { useApp } from '../stores/app'
import { bindNavToMirvoxView, installNavViewMapper, useKovraNav } from './nav'
import type { NavPage } from './pages'
import { placeOf } from './place'

const nav = useKovraNav.getState
const app = useApp.getState

beforeEach(() => {
  nav().reset()
  app().setView('conversations')
})

test('the history holds the last 30 pages, and the page that is shown is pushed only on demand', () => {
  for (let n = 0; n <= 31; n++) nav().go({ name: 'project', projectId: `p${n}` })
  nav().go({ name: 'project', projectId: 'p31', tab: undefined })
  for (let n = 0; n < 40; n++) nav().back()
  expect(nav().page.projectId).toBe('p1')
  nav().open(nav().page)
  expect(nav().canGoBack()).toBe(true)
})

test.each<[Omit<NavPage, 'name'>, Omit<NavPage, 'name'>]>([
  [
    { tab: 'phone', agentId: 'a' },
    { tab: 'connections', channel: 'phone' },
  ],
  [{ tab: 'usage', channel: 'phone' }, { tab: 'usage' }],
  [
    { tab: 'connections', channel: 'wechat', agentId: 'a', itemId: 'x' },
    { tab: 'connections', channel: 'wechat', agentId: 'a' },
  ],
])('the admin page %j', (given, shown) => {
  nav().go({ name: 'admin', ...given })
  expect(nav().page).toEqual({ name: 'admin', ...shown })
})

test('on the desktop, page and view follow each other and no step is pushed twice', () => {
  onTestFinished(bindNavToMirvoxView())
  expect([nav().page.name, app().view]).toEqual(['dashboard', 'kovra'])
  nav().go({ name: 'chat' })
  app().setView('documents')
  app().setView('me')
  app().setView('kovra')
  expect([...nav().history, nav().page].map((page) => page.view ?? page.name).join()).toBe(
    'dashboard,chat,documents,me,dashboard',
  )
  nav().back()
  expect(app().view).toBe('me')
})

test('a page that begins anew, as after a change of company, is at its top', () => {
  placeOf(nav().page).set('scroller', 400)
  useSession.getState().setActiveCompany('next')
  expect(placeOf(nav().page).size).toBe(0)
})

test('the pages of whoever signs in again are kept, and nobody else finds them', () => {
  const signIn = (id: string) => useSession.getState().setMe({ id, email: '', name: id }, [], null)
  signIn('ann')
  nav().go({ name: 'projects' })
  useSession.getState().clear('expired')
  signIn('ann')
  expect(nav().page.name).toBe('projects')
  useSession.getState().clear()
  signIn('ben')
  expect([nav().page.name, nav().canGoBack()]).toEqual(['dashboard', false])
})

test('a mapper may keep the view, and uninstalling an old one leaves its successor', () => {
  const uninstallOld = installNavViewMapper(() => 'me')
  onTestFinished(installNavViewMapper((page) => (page.name === 'approvals' ? 'keep' : null)))
  uninstallOld()
  nav().go({ name: 'approvals' })
  expect(app().view).toBe('conversations')
  nav().go({ name: 'todo' })
  expect(app().view).toBe('kovra')
})

test('on a phone no peek hides the page that is gone to, even if it was the page beneath', () => {
  app().openBoardPeek('b')
  nav().go({ name: 'chat' })
  expect(app().openBoardId).toBe('b')
  onTestFinished(installNavViewMapper(() => null))
  nav().go({ name: 'chat' })
  expect(app().openBoardId).toBeNull()
})
