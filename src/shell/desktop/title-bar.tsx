import { useTranslate } from '@/core/i18n'
import { useKovraNav } from '@/core/navigation/nav'
import { IconButton } from '@/ui/button'
import { IconArrowLeft, IconList } from '@/ui/icons'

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
          <IconList />
        </IconButton>
      )}
      {canGoBack && (
        <IconButton label={t('common.back')} onClick={useKovraNav.getState().back}>
          <IconArrowLeft />
        </IconButton>
      )}
    </header>
  )
}
