// What no journey can reach while the features behind these slots are absent: they are played by stand-ins.
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { holdPage } from '@/core/device/unsaved'
import { useLocale } from '@/core/i18n'
import { useKovraNav } from '@/core/navigation/nav'
import type { NavPage } from '@/core/navigation/pages'
import { provideSlots } from '@/core/registry'
import { useSession } from '@/core/session/session'
import type { Slots } from '@/core/slots'
import { useApp } from '@/core/stores/app'
import { useComputerPanel } from '@/core/stores/computer-panel'
import { useDevtools } from '@/core/stores/devtools'
import { useDocuments } from '@/core/stores/documents'
import { useFeatures } from '@/core/stores/features'
import { ComputerPanelHost } from './computer-panel-host'
import { DesktopShell } from './desktop/desktop-shell'
import { MobileShell } from './phone/mobile-shell'
import { ShellChooser } from './signed-in/shell-chooser'

const nav = useKovraNav.getState
const panel = useComputerPanel.getState
const go = (page: NavPage) => act(() => nav().go(page))
const press = (name: string | RegExp) => fireEvent.click(screen.getByRole('button', { name }))

function resizeTo(width: number) {
  vi.stubGlobal('innerWidth', width)
  fireEvent(window, new Event('resize'))
}

beforeEach(async () => {
  await useLocale.getState().setLocale('en')
  vi.stubGlobal('fetch', () => new Promise(() => {}))
  const companies = ['a', 'b'].map((id) => ({ id, name: id, slug: id, role: 'member' as const }))
  useSession.getState().setMe({ id: 'ann', email: '', name: 'Ann' }, companies, 'a')
})

afterEach(() => {
  cleanup()
  useSession.getState().clear()
  nav().reset()
  useApp.getState().setView('conversations')
  vi.unstubAllGlobals()
})

function dockPanel() {
  panel().open({ computerId: 'c', name: 'Tally', initialTab: 'terminal' })
  panel().toggleDock()
}

test.each([
  [1900, ['docked']],
  [1500, ['docked', 'dockNarrow']],
  [1300, ['docked', 'dockNarrow', 'dockCompact']],
  [900, []],
])('beside a docked panel, a window of %i px makes the shell %j', (width, marks) => {
  dockPanel()
  const { container } = render(<DesktopShell />)
  resizeTo(width)
  expect(Object.keys(container.querySelector<HTMLElement>('.kovra-shell')?.dataset ?? {})).toEqual(marks)
})

test('the sidebar that a docked panel hides comes on demand, and goes with the choice of a page', () => {
  resizeTo(1500)
  dockPanel()
  render(<DesktopShell />)
  expect(screen.queryByRole('navigation')).toBeNull()
  press('Kovra')
  press('Projects')
  expect([screen.queryByRole('navigation'), nav().page.name]).toEqual([null, 'projects'])
})

test('a minimised panel returns to where it was, and closes with a change of company', () => {
  dockPanel()
  panel().minimize()
  const { session } = panel()
  render(session && <ComputerPanelHost session={session} />)
  press(/Tally ?· Terminal/)
  expect(panel().presentation).toBe('docked')
  act(() => useSession.getState().setActiveCompany('b'))
  expect(panel().session).toBeNull()
})

test('a computer that was left closes its own window by a late answer, and not the next one’s', async () => {
  const leave: Record<string, () => void> = {}
  const Overlay = ({ computerId, onClose }: Slots['DesktopOverlay']) => {
    leave[computerId] = onClose
    return computerId
  }
  provideSlots({ DesktopOverlay: async () => Overlay })
  const Host = () => <ComputerPanelHost session={useComputerPanel(({ session }) => session)} />
  dockPanel()
  render(<Host />)
  await screen.findByText('c')
  act(() => panel().open({ computerId: 'next' }))
  act(() => leave.c?.())
  expect(panel().session?.computerId).toBe('next')
  act(() => leave.next?.())
  expect(panel().session).toBeNull()
})

test.each<[NavPage, () => void, string]>([
  [{ name: 'requirements' }, () => useFeatures.setState({ status: 'ready' }), 'dashboard'],
  [{ name: 'mirvox', view: 'observability' }, () => useDevtools.setState({ loaded: true }), 'chat'],
])('%j waits for the right to it, and without one leaves no step behind', (page, refuse, instead) => {
  render(<DesktopShell />)
  go(page)
  expect([nav().page, screen.getByRole('main').textContent]).toEqual([page, ''])
  act(refuse)
  expect([...nav().history, nav().page].map(({ name }) => name)).toEqual(['dashboard', instead])
})

test('the work tab keeps its page beneath an overlay, and leads up from a project without a step', () => {
  render(<MobileShell />)
  go({ name: 'project', projectId: 'p' })
  go({ name: 'approvals' })
  expect(screen.getByRole('button', { pressed: true, hidden: true }).textContent).toBe('Projects')
  press('Back')
  fireEvent.click(screen.getAllByRole('button', { name: 'Projects' })[0] as HTMLElement)
  expect([...nav().history, nav().page].map(({ name }) => name)).toEqual(['dashboard', 'projects'])

  go({ name: 'calendar' })
  act(() => useApp.getState().setView('me'))
  expect([nav().page.name, nav().canGoBack()]).toEqual(['dashboard', false])
})

test('the phone’s Back leads up, then to the chats, and out of the app only while nothing is under way', async () => {
  const { rerender } = render(<ShellChooser mobile />)
  act(() => useFeatures.setState({ status: 'ready' }))
  await screen.findByRole('navigation')
  const isTaken = () => !fireEvent(window, new Event('mirvox:hardware-back', { cancelable: true }))
  go({ name: 'project', projectId: 'p' })
  expect([isTaken(), nav().page.name, useApp.getState().view]).toEqual([true, 'projects', 'kovra'])
  expect([isTaken(), useApp.getState().view]).toEqual([true, 'conversations'])
  expect(isTaken()).toBe(false)

  const release = holdPage(() => true)
  expect(isTaken()).toBe(true)
  await screen.findByText(/Leave anyway/)
  release()
  press('Cancel')

  // A tablet in the wide layout.
  rerender(<ShellChooser mobile={false} />)
  await screen.findByRole('button', { name: 'Home' })
  act(() => nav().reset())
  go({ name: 'projects' })
  expect([isTaken(), nav().page.name, isTaken()]).toEqual([true, 'dashboard', false])
})

test('a new phone shell, as after signing in again, opens on the tab that was left', () => {
  resizeTo(390)
  const { unmount } = render(<MobileShell />)
  go({ name: 'employees' })
  unmount()
  expect(useApp.getState().view).toBe('agents')
})

test('a view that throws leaves the tab bar standing, and can be tried again', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  let broken = true
  provideSlots({
    EmployeesPage: async () => () => {
      if (broken) throw new Error('no staff')
      return <p>staff</p>
    },
  })
  render(<MobileShell />)
  press('Digital staff')
  await screen.findByText('Digital staff hit a snag.')
  screen.getByRole('navigation')
  broken = false
  press('Try again')
  await screen.findByText('staff')
})

test('a peek at a document that is gone says so, and can be closed', async () => {
  render(<MobileShell />)
  act(() => useApp.getState().openDocumentPeek('gone'))
  await screen.findByText('Opening document…')
  act(() => useDocuments.setState({ loaded: true }))
  screen.getByText('Document unavailable')
  press('Close')
  expect(useApp.getState().openDocumentId).toBeNull()
})
