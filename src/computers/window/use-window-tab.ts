import { useEffect, useState } from 'react'
import { translate } from '@/core/i18n'
import { readStored } from '@/core/storage'
import type { ComputerPanelTab } from '@/core/stores/computer-panel'
import { useFeatureFlag, useFeatures } from '@/core/stores/features'
import { useStatusToast } from '@/core/stores/status-toast'
import { useLatest } from '@/ui/use-latest'
import type { DesktopSessionHandle } from '../desktop/use-desktop-session'
import { effectiveWorkspaceTab, pickInitialWorkbenchTab, saveWorkspaceTab, WORKSPACE_TAB_KEY } from '../workspace-tab'

/** Which tabs the window offers and which one it shows. Only the person's own choice is remembered. */
export function useWindowTab(
  { lockedAppId, access, attention }: Pick<DesktopSessionHandle, 'lockedAppId' | 'access' | 'attention'>,
  initialTab: ComputerPanelTab | undefined,
  onTabChange: ((tab: ComputerPanelTab) => void) | undefined,
) {
  const t3codeEnabled = useFeatureFlag('kovra_t3code_workspace')
  const flagsKnown = useFeatures(({ status }) => status === 'ready')
  const filesAllowed = useFeatureFlag('kovra_computer_files') && access !== 'view'
  const aiWorkspace = t3codeEnabled ? 'on' : flagsKnown ? 'off' : 'unknown'

  const [chosen, setChosen] = useState(() =>
    pickInitialWorkbenchTab({ initialTab, storedTab: readStored(WORKSPACE_TAB_KEY), t3codeEnabled }),
  )
  useEffect(() => {
    if (initialTab) setChosen(initialTab)
  }, [initialTab])

  const [heededAttention, setHeededAttention] = useState(false)
  if (attention && !initialTab && !heededAttention) {
    setHeededAttention(true)
    setChosen('desktop')
  }

  // Otherwise whoever asks for the files gets the desktop, and no reason.
  useEffect(() => {
    if (initialTab === 'files' && access === 'view') useStatusToast.getState().show(translate('files.noRight'))
  }, [initialTab, access])

  const isOutOfReach = Boolean(lockedAppId) || (chosen === 'files' && !filesAllowed && flagsKnown)
  const tab = isOutOfReach ? 'desktop' : effectiveWorkspaceTab(chosen, aiWorkspace)
  const report = useLatest(onTabChange)
  useEffect(() => report.current?.(tab), [tab, report])

  const offered = { t3code: t3codeEnabled, terminal: true, desktop: true, files: filesAllowed }
  const tabs = lockedAppId ? [] : (Object.keys(offered) as ComputerPanelTab[]).filter((each) => offered[each])

  function selectTab(wanted: ComputerPanelTab) {
    if (lockedAppId && wanted !== 'desktop') return
    const next = effectiveWorkspaceTab(wanted, aiWorkspace)
    setChosen(next)
    saveWorkspaceTab(next)
  }

  return { tab, tabs, selectTab }
}
