import { useEffect, useState } from 'react'
import { useTranslate } from '@/core/i18n'
import { isCompanyManager } from '@/core/rules/company/roles'
import { useCompanyRole } from '@/core/stores/company-role'
import { useComputers } from '@/core/stores/computers'
import { useDevtools } from '@/core/stores/devtools'
import { Avatar } from '@/ui/avatars/avatar'
import { useMyself } from '@/ui/avatars/use-myself'
import { IconChevronDown } from '@/ui/icons'
import { onDemand } from '@/ui/layers/on-demand'
import { preloadPopover, usePopover } from '@/ui/layers/popover'
import './user-menu.css'

const UserMenuPanel = onDemand(async () => (await import('./user-menu-panel')).UserMenuPanel)
const MemoriesAboutMe = onDemand(async () => (await import('../me/memories-about-me')).MemoriesAboutMe)

/** Also without a hand over the button, since one must be able to sign out offline. */
const PRELOAD_AFTER_MS = 2000

function preloadPanel() {
  preloadPopover()
  UserMenuPanel.preload()
}

export function UserMenu() {
  const t = useTranslate()
  const { anchor, trigger, close } = usePopover('dialog', preloadPanel)
  const me = useMyself()
  const [memoriesOpen, setMemoriesOpen] = useState(false)
  const role = useCompanyRole()
  const outdated = useComputers(({ byId }) => Object.values(byId).some((computer) => computer.daemonOutdated))
  const alert = outdated && isCompanyManager(role) ? t('user.runtimeOutdated') : undefined
  useEffect(() => void useDevtools.getState().load(), [])
  useEffect(() => {
    const timer = setTimeout(preloadPanel, PRELOAD_AFTER_MS)
    return () => clearTimeout(timer)
  }, [])

  return (
    <>
      <button
        type="button"
        className="kv-user"
        aria-label={`${me.name} ${t(`role.${role}`)}`}
        title={alert}
        {...trigger}
      >
        <Avatar p={me} size={38} />
        {alert && <span className="kv-light kv-user-alert" />}
        <span className="kv-user-name">
          <span className="kv-cut">{me.name}</span>
          <small>{t(`role.${role}`)}</small>
        </span>
        <IconChevronDown />
      </button>
      {anchor && (
        <UserMenuPanel
          anchor={anchor}
          name={me.name}
          alert={alert}
          onShowMemories={() => setMemoriesOpen(true)}
          onClose={close}
        />
      )}
      {memoriesOpen && <MemoriesAboutMe onClose={() => setMemoriesOpen(false)} />}
    </>
  )
}
