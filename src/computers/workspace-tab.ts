// The tab that the person chose last, which the computer window and every launcher share.
import { isOneOf } from '@/core/rules/values'
import { readStored, writeStored } from '@/core/storage'
import type { ComputerPanelTab } from '@/core/stores/computer-panel'

export const WORKSPACE_TAB_KEY = 'kovra:workspace-tab'
export const WORKSPACE_TAB_EVENT = 'kovra:workspace-tab-change'

type AiWorkspaceState = 'on' | 'off' | 'unknown'

/** For a launcher, which has no entry for the files. */
export function readWorkspaceTab(t3codeEnabled = true): Exclude<ComputerPanelTab, 'files'> {
  const stored = readStored(WORKSPACE_TAB_KEY)
  if (stored === 'terminal' || stored === 'desktop') return stored
  return t3codeEnabled ? 't3code' : 'terminal'
}

export function saveWorkspaceTab(tab: ComputerPanelTab): void {
  writeStored(WORKSPACE_TAB_KEY, tab)
  window.dispatchEvent(new Event(WORKSPACE_TAB_EVENT))
}

export const effectiveWorkspaceTab = (tab: ComputerPanelTab, aiWorkspace: AiWorkspaceState): ComputerPanelTab =>
  tab === 't3code' && aiWorkspace === 'off' ? 'terminal' : tab

interface Opening {
  initialTab?: ComputerPanelTab
  hasAttention?: boolean
  storedTab?: string | null
  t3codeEnabled?: boolean
}

export function pickInitialWorkbenchTab({
  initialTab,
  hasAttention,
  storedTab,
  t3codeEnabled,
}: Opening): ComputerPanelTab {
  if (initialTab) return initialTab
  if (hasAttention) return 'desktop'
  if (storedTab === 't3code' && t3codeEnabled !== false) return 't3code'
  if (isOneOf(['desktop', 'terminal', 'files'] as const, storedTab)) return storedTab
  return t3codeEnabled ? 't3code' : 'terminal'
}
