// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import { beforeEach, expect, test } from 'vitest'
import { type ComputerPanelTab, useComputerPanel } from '@/core/stores/computer-panel'
import { useFeatures } from '@/core/stores/features'
import { useStatusToast } from '@/core/stores/status-toast'
import { WORKSPACE_TAB_KEY } from '../workspace-tab'
import { useWindowTab } from './use-window-tab'

type Facts = Partial<Parameters<typeof useWindowTab>[0]> & { asked?: ComputerPanelTab }

const ALL = { kovra_t3code_workspace: true, kovra_computer_files: true }

function openWindow(initialProps: Facts, flags: Record<string, boolean> = ALL) {
  useFeatures.setState({ status: 'ready', flags })
  const session = { access: 'admin' } as Parameters<typeof useWindowTab>[0]
  return renderHook(({ asked, ...facts }) => useWindowTab({ ...session, ...facts }, asked, undefined), { initialProps })
}

beforeEach(() => localStorage.clear())

test.each<[Facts, string | null, Record<string, boolean>, string, string]>([
  [{}, null, ALL, 't3code', 't3code terminal desktop files'],
  [{}, 'files', ALL, 'files', 't3code terminal desktop files'],
  [{ asked: 't3code' }, 'desktop', {}, 'terminal', 'terminal desktop'],
  [{ access: 'view' }, 'files', ALL, 'desktop', 't3code terminal desktop'],
  [{ asked: 'terminal', lockedAppId: 'shop' }, null, ALL, 'desktop', ''],
  [{ asked: 'terminal', attention: true }, null, ALL, 'terminal', 't3code terminal desktop files'],
])('%j with %s stored and the flags %j shows %s', (facts, stored, flags, tab, tabs) => {
  if (stored) localStorage.setItem(WORKSPACE_TAB_KEY, stored)
  const { current } = openWindow(facts, flags).result
  expect([current.tab, current.tabs.join(' '), localStorage.getItem(WORKSPACE_TAB_KEY)]).toEqual([tab, tabs, stored])
})

test('whoever asks for the files without the right to them is told so, once', () => {
  const { rerender } = openWindow({ asked: 'files' })
  expect(useStatusToast.getState().text).toBeNull()
  rerender({ asked: 'files', access: 'view' })
  rerender({ asked: 'files', access: 'view', attention: true })
  expect(useStatusToast.getState()).toMatchObject({ text: expect.stringContaining('权限'), seq: 1 })
})

test('a dialog on the computer brings the desktop forward once; only the person’s choice is stored', () => {
  const { result, rerender } = openWindow({})
  rerender({ attention: true })
  expect([result.current.tab, localStorage.getItem(WORKSPACE_TAB_KEY)]).toEqual(['desktop', null])
  act(() => result.current.selectTab('terminal'))
  rerender({})
  rerender({ attention: true })
  expect([result.current.tab, localStorage.getItem(WORKSPACE_TAB_KEY)]).toEqual(['terminal', 'terminal'])
})

test('opening the computer that is shown restores it, and changes only what the request gives', () => {
  const { open, toggleDock, minimize } = useComputerPanel.getState()
  open({ computerId: 'c', name: 'Yan', initialTab: 't3code', initialSession: 't3:1' })
  toggleDock()
  minimize()
  open({ computerId: 'c', initialTab: 'files', initialSession: undefined })
  expect(useComputerPanel.getState()).toMatchObject({
    presentation: 'docked',
    session: { name: 'Yan', activeTab: 'files', initialSession: 't3:1' },
  })
})
