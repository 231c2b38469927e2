import { createPortal } from 'react-dom'
import { useWindowWidth } from '@/core/device/window-size'
import { useTranslate } from '@/core/i18n'
import { Slot } from '@/core/registry'
import {
  type ComputerPanelSession,
  canDock,
  clampDockWidth,
  effectivePresentation,
  useComputerPanel,
} from '@/core/stores/computer-panel'
import { Badge } from '@/ui/badge'
import { IconButton } from '@/ui/button'
import { IconClose } from '@/ui/icons'
import './computer-panel-host.css'

const TAB_NAMES = {
  t3code: 'desktop.tabAiWorkspace',
  terminal: 'desktop.tabTerminal',
  files: 'desktop.tabFiles',
  desktop: 'desktop.tabDesktop',
} as const

/** Stands beside the shells, so that the panel outlives a change of page and of shell. */
export function ComputerPanelHost({ session }: { session: ComputerPanelSession }) {
  const panel = useComputerPanel()
  const windowWidth = useWindowWidth()
  const { tab, activeTab, ...computer } = session
  const presentation = effectivePresentation(panel.presentation, windowWidth)
  return (
    <>
      <Slot
        key={`${computer.computerId}:${computer.agentId ?? ''}`}
        name="DesktopOverlay"
        props={{
          ...computer,
          // The same tab may be asked for again after the person has left it, and must be news to the window then.
          initialTab: tab && activeTab,
          presentation,
          canDock: canDock(windowWidth),
          dockWidth: clampDockWidth(panel.dockWidth, windowWidth),
          onMinimize: panel.minimize,
          onToggleDock: panel.toggleDock,
          onResizeDock: (width) => panel.setDockWidth(width, windowWidth),
          onTabChange: panel.setActiveTab,
          onClose: panel.close,
        }}
      />
      {presentation === 'minimized' && <MinimizedBar name={computer.name} activeTab={activeTab} />}
    </>
  )
}

function MinimizedBar({ name, activeTab }: Pick<ComputerPanelSession, 'name' | 'activeTab'>) {
  const t = useTranslate()
  const { restore, close } = useComputerPanel.getState()
  return createPortal(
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
      <IconButton label={t('desktop.collapse')} onClick={close}>
        <IconClose />
      </IconButton>
    </section>,
    document.body,
  )
}
