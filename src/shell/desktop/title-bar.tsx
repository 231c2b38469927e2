import { IS_DESKTOP_SHELL } from '@/core/device/surface'
import { useTranslate } from '@/core/i18n'
import { useKovraNav } from '@/core/navigation/nav'
import { IconButton } from '@/ui/button'
import { IconArrowLeft, IconMenu } from '@/ui/icons'
import { ConnectionNotice } from '../connection-notice'
import { WorkspaceSwitcher } from '../workspace/workspace-switcher'
import { HeaderSearch } from './header-search'
import { LocalRuntimeHint } from './local-runtime-hint'
import { UserMenu } from './user-menu'

interface TitleBarProps {
  isDocked: boolean
  sidebarOpen: boolean
  onToggleSidebar(): void
}

export function TitleBar({ isDocked, sidebarOpen, onToggleSidebar }: TitleBarProps) {
  const t = useTranslate()
  const canGoBack = useKovraNav((nav) => nav.canGoBack())
  return (
    <header className="kv-titlebar">
      {isDocked && (
        <IconButton label={t('brand.name')} aria-expanded={sidebarOpen} onClick={onToggleSidebar}>
          <IconMenu />
        </IconButton>
      )}
      <span className="kv-titlebar-back">
        {canGoBack && (
          <IconButton label={t('common.back')} onClick={useKovraNav.getState().back}>
            <IconArrowLeft />
          </IconButton>
        )}
      </span>
      <WorkspaceSwitcher />
      <ConnectionNotice />
      <HeaderSearch />
      {IS_DESKTOP_SHELL && <LocalRuntimeHint />}
      <UserMenu />
    </header>
  )
}
