import type { ReactNode } from 'react'
import { IS_COARSE_POINTER } from '@/core/device/screen'
import { IS_DESKTOP_SHELL, IS_WINDOWS, TITLEBAR_INSET_PX } from '@/core/device/surface'
import { useTranslate } from '@/core/i18n'
import type { ComputerPanelTab } from '@/core/stores/computer-panel'
import { Button, IconButton } from '@/ui/button'
import { IconClose, IconFolder, IconMonitor, IconSparkles, IconTerminal } from '@/ui/icons'
import { chooseByArrowKeys } from '@/ui/keyboard'

const TABS = {
  t3code: { Icon: IconSparkles, name: 'desktop.tabAiWorkspace' },
  terminal: { Icon: IconTerminal, name: 'desktop.tabTerminal' },
  desktop: { Icon: IconMonitor, name: 'desktop.tabDesktop' },
  files: { Icon: IconFolder, name: 'desktop.tabFiles' },
} as const

/** Kept free for the window buttons of the desktop app on Windows. */
const WINDOWS_BUTTONS_PX = 148

interface WindowHeaderProps {
  /** None where the room is needed. */
  title: string | null
  tabs: ComputerPanelTab[]
  tab: ComputerPanelTab
  docked: boolean
  hidden: boolean
  status: ReactNode
  /** The share of the files on their way that the files tab, while another shows, tells of. */
  transferred?: number
  /** The controls of the tab that shows. */
  children: ReactNode
  onSelectTab(tab: ComputerPanelTab): void
  onToggleDock?(): void
  onMinimize?(): void
  onClose(): void
}

export function WindowHeader(props: WindowHeaderProps) {
  const { title, tabs, tab, docked, status, children, onSelectTab, onToggleDock, onMinimize, onClose } = props
  const t = useTranslate()
  const insets = {
    paddingLeft: TITLEBAR_INSET_PX && !docked ? TITLEBAR_INSET_PX + 8 : undefined,
    paddingRight: IS_DESKTOP_SHELL && IS_WINDOWS ? WINDOWS_BUTTONS_PX : undefined,
  }

  return (
    <header className="kv-computer-head" hidden={props.hidden} style={IS_COARSE_POINTER ? undefined : insets}>
      {title && (
        <h1>
          <IconMonitor />
          <span className="kv-cut">{title}</span>
        </h1>
      )}
      {tabs.length > 0 && (
        <div role="tablist" aria-label={t('desktop.title')} className="kv-segments">
          {tabs.map((each) => {
            const { Icon, name } = TABS[each]
            return (
              <button
                key={each}
                type="button"
                role="tab"
                aria-selected={each === tab}
                tabIndex={each === tab ? 0 : -1}
                onClick={() => onSelectTab(each)}
                onKeyDown={chooseByArrowKeys}
              >
                <Icon />
                {t(name)}
                {each === 'files' && props.transferred !== undefined && ` ${props.transferred}%`}
              </button>
            )
          })}
        </div>
      )}
      {!docked && !IS_COARSE_POINTER && <span className="kv-computer-who">{status}</span>}
      <span className="kv-computer-tools">{children}</span>
      <span className="kv-computer-end">
        {onToggleDock && !IS_COARSE_POINTER && (
          <Button
            variant="ghost"
            size="small"
            aria-pressed={docked}
            title={t(docked ? 'desktop.undockHint' : 'desktop.dockHint')}
            onClick={onToggleDock}
          >
            {t(docked ? 'desktop.undock' : 'desktop.dock')}
          </Button>
        )}
        {onMinimize && (
          <Button variant="ghost" size="small" title={t('desktop.minimizeHint')} onClick={onMinimize}>
            {t('desktop.minimize')}
          </Button>
        )}
        {IS_COARSE_POINTER ? (
          <IconButton label={t('desktop.collapse')} onClick={onClose}>
            <IconClose />
          </IconButton>
        ) : (
          <Button variant="ghost" size="small" onClick={onClose}>
            {t('desktop.collapse')}
          </Button>
        )}
      </span>
    </header>
  )
}
