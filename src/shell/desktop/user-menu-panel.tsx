import { type ProductKey, useTranslate } from '@/core/i18n'
import { useSession } from '@/core/session/session'
import { type AppView, useApp } from '@/core/stores/app'
import { useCompanyRole } from '@/core/stores/company-role'
import { useDevtools } from '@/core/stores/devtools'
import { useFeatureFlag } from '@/core/stores/features'
import { IconBarChart, type IconComponent, IconEye, IconLogOut, IconMessage, IconSettings } from '@/ui/icons'
import { InfoNote } from '@/ui/info-note'
import { moveByArrowKeys } from '@/ui/keyboard'
import { Popover } from '@/ui/layers/popover'
import { AppearanceSelect, LanguageSelect } from '../me/selectors'
import { signOutAndReload } from '../sign-out'

interface UserMenuPanelProps {
  anchor: HTMLElement
  name: string
  /** What the dot on the avatar means. */
  alert?: string
  onShowMemories(): void
  onClose(): void
}

const showView = (view: AppView) => () => useApp.getState().setView(view)

/** A dialog, since a menu may hold no selects; its entries still follow the arrow keys. */
export function UserMenuPanel({ anchor, name, alert, onShowMemories, onClose }: UserMenuPanelProps) {
  const t = useTranslate()
  const email = useSession((session) => session.user?.email)
  const isOwner = useCompanyRole() === 'owner'
  const hasMemories = useFeatureFlag('kovra_memory_console')
  const isDeveloper = useDevtools((devtools) => devtools.enabled)

  function entry(label: ProductKey, Icon: IconComponent, action: () => void) {
    function choose() {
      onClose()
      action()
    }
    return (
      <button type="button" className="kv-menu-item" onClick={choose}>
        <Icon />
        {t(label)}
      </button>
    )
  }

  return (
    <Popover
      anchor={anchor}
      placement="bottom-end"
      label={name}
      className="kv-menu kv-user-menu"
      onClose={onClose}
      onKeyDownCapture={moveByArrowKeys}
    >
      <header>
        <b className="kv-cut">{name}</b>
        <small className="kv-cut">{email}</small>
      </header>
      {alert && <InfoNote tone="warn">{alert}</InfoNote>}
      <hr />
      {entry('user.settings', IconSettings, showView('me'))}
      {hasMemories && entry('mem.aboutMe.title', IconEye, onShowMemories)}
      {isOwner && entry('user.whispers', IconMessage, showView('whispers'))}
      {isDeveloper && entry('user.observe', IconBarChart, showView('observability'))}
      <hr />
      <div className="kv-user-choice">
        {t('user.language')}
        <LanguageSelect />
      </div>
      <div className="kv-user-choice">
        {t('user.appearance')}
        <AppearanceSelect />
      </div>
      <hr />
      {entry('user.signOut', IconLogOut, signOutAndReload)}
    </Popover>
  )
}
