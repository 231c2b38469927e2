import { type RefObject, useRef } from 'react'
import { createPortal } from 'react-dom'
import { useWindowWidth } from '@/core/device/window-size'
import { useTranslate } from '@/core/i18n'
import { Slot } from '@/core/registry'
import {
  type ComputerPanelSession,
  canDock,
  clampDockWidth,
  effectivePresentation,
  isSamePanelTarget,
  useComputerPanel,
} from '@/core/stores/computer-panel'
import { useRunningTransfers } from '@/core/stores/file-transfers'
import { Badge } from '@/ui/badge'
import { IconButton, Spinner } from '@/ui/button'
import { IconClose } from '@/ui/icons'
import './computer-panel-host.css'

const TAB_NAMES = {
  t3code: 'desktop.tabAiWorkspace',
  terminal: 'desktop.tabTerminal',
  files: 'desktop.tabFiles',
  desktop: 'desktop.tabDesktop',
} as const

/** Stands beside the shells, so that the panel and the files on their way outlive a change of page and of shell. */
export function ComputerPanelHost({ session }: { session: ComputerPanelSession | null }) {
  const closer = useRef<() => void>(null)
  const minimized = useComputerPanel(({ presentation }) => presentation === 'minimized')
  return (
    <>
      {session && <Panel session={session} closer={closer} />}
      {(!session || minimized) &&
        createPortal(
          <div className="kv-computer-bars">
            <TransferBar />
            {session && <MinimizedBar session={session} closer={closer} />}
          </div>,
          document.body,
        )}
    </>
  )
}

interface PanelProps {
  session: ComputerPanelSession
  closer: RefObject<(() => void) | null>
}

function Panel({ session, closer }: PanelProps) {
  const panel = useComputerPanel()
  const windowWidth = useWindowWidth()
  const { tab, activeTab, ...computer } = session
  return (
    <Slot
      key={`${computer.computerId}:${computer.agentId ?? ''}`}
      name="DesktopOverlay"
      props={{
        ...computer,
        closer,
        // The same tab may be asked for again after the person has left it, and must be news to the window then.
        initialTab: tab && activeTab,
        presentation: effectivePresentation(panel.presentation, windowWidth),
        canDock: canDock(windowWidth),
        dockWidth: clampDockWidth(panel.dockWidth, windowWidth),
        onMinimize: panel.minimize,
        onToggleDock: panel.toggleDock,
        onResizeDock: (width) => panel.setDockWidth(width, windowWidth),
        onTabChange: panel.setActiveTab,
        // It may wait for an answer while the person goes on to another computer, whose window stays.
        onClose: () => isSamePanelTarget(useComputerPanel.getState().session, session) && panel.close(),
      }}
    />
  )
}

function TransferBar() {
  return useRunningTransfers().map(({ fileName, progress }, index) => (
    <p key={index} className="kv-toast kv-transfer-bar">
      <Spinner />
      <span className="kv-cut">{fileName}</span>
      {`${progress?.percent ?? 0}%`}
    </p>
  ))
}

function MinimizedBar({ session: { name, activeTab }, closer }: PanelProps) {
  const t = useTranslate()
  const { restore, close } = useComputerPanel.getState()
  return (
    <section className="kv-toast kv-minimized" aria-label={t('desktop.minimizedBar')}>
      <button type="button" title={t('desktop.restoreHint')} onClick={restore}>
        <span className="kv-light kv-light-live" />
        {name && (
          <>
            <b className="kv-cut">{name}</b>
            {' · '}
          </>
        )}
        {t(TAB_NAMES[activeTab])}
        <Badge tone="blue">{t('desktop.restore')}</Badge>
      </button>
      <IconButton label={t('desktop.collapse')} onClick={() => (closer.current ?? close)()}>
        <IconClose />
      </IconButton>
    </section>
  )
}
