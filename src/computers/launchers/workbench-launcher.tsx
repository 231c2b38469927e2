import { useSyncExternalStore } from 'react'
import { useTranslate } from '@/core/i18n'
import type { ComputerPanelTab } from '@/core/stores/computer-panel'
import { useFeatureFlag } from '@/core/stores/features'
import { Button, IconButton } from '@/ui/button'
import { IconChevronDown, IconFolder, IconMonitor, IconSparkles, IconTerminal } from '@/ui/icons'
import { Menu } from '@/ui/layers/menu'
import { preloadDesktop } from '../preload-desktop'
import { readWorkspaceTab, saveWorkspaceTab, WORKSPACE_TAB_EVENT } from '../workspace-tab'

const ENTRIES = [
  { tab: 't3code', label: 'desktop.tabAiWorkspace', Icon: IconSparkles },
  { tab: 'terminal', label: 'desktop.openTerminal', Icon: IconTerminal },
  { tab: 'desktop', label: 'desktop.tabDesktop', Icon: IconMonitor },
  { tab: 'files', label: 'desktop.tabFiles', Icon: IconFolder },
] as const

export function useWorkbenchEntries(t3codeEnabled?: boolean) {
  const flagged = useFeatureFlag('kovra_t3code_workspace')
  const shown = {
    t3code: t3codeEnabled ?? flagged,
    terminal: true,
    desktop: true,
    files: useFeatureFlag('kovra_computer_files'),
  }
  return ENTRIES.filter(({ tab }) => shown[tab])
}

function onTabChange(listener: () => void) {
  const stop = new AbortController()
  for (const event of [WORKSPACE_TAB_EVENT, 'storage'])
    window.addEventListener(event, listener, { signal: stop.signal })
  return () => stop.abort()
}

interface WorkbenchLauncherProps {
  variant: 'split' | 'icon'
  onOpen(tab: ComputerPanelTab): void
  t3codeEnabled?: boolean
}

/** Opens an employee's computer on a tab, and remembers which. */
export function WorkbenchLauncher({ variant, onOpen, t3codeEnabled }: WorkbenchLauncherProps) {
  const t = useTranslate()
  const entries = useWorkbenchEntries(t3codeEnabled)
  const remembered = useSyncExternalStore(onTabChange, () => readWorkspaceTab(entries[0]?.tab === 't3code'))
  const current = entries.find(({ tab }) => tab === remembered) ?? ENTRIES[1]

  function choose(tab: ComputerPanelTab) {
    saveWorkspaceTab(tab)
    if (tab === 'desktop') preloadDesktop()
    onOpen(tab)
  }
  const items = entries.map(({ tab, label, Icon }) => ({
    label: t(label),
    icon: <Icon />,
    description: t(`aiSession.hint.${tab}`),
    hint: tab === current.tab ? t('aiSession.launcherDefault') : undefined,
    onSelect: () => choose(tab),
    onPoint: tab === 'desktop' ? preloadDesktop : undefined,
  }))

  return (
    <Menu label={t('aiSession.launcher')} items={items} placement="bottom-end">
      {(trigger) =>
        variant === 'icon' ? (
          <IconButton label={t('aiSession.launcherOpen')} {...trigger}>
            <IconMonitor />
          </IconButton>
        ) : (
          <div className="kv-btn-split">
            <Button
              size="small"
              icon={<current.Icon />}
              onPointerEnter={current.tab === 'desktop' ? preloadDesktop : undefined}
              onClick={() => choose(current.tab)}
            >
              {t(current.label)}
            </Button>
            <Button size="small" aria-label={t('aiSession.launcherChoose')} icon={<IconChevronDown />} {...trigger} />
          </div>
        )
      }
    </Menu>
  )
}
