import { useEffect } from 'react'
import { useTranslate } from '@/core/i18n'
import { isCompanyManager } from '@/core/rules/roles'
import { useSession } from '@/core/session/session'
import { useCompanyRole } from '@/core/stores/company-role'
import { useComputers } from '@/core/stores/computers'
import { useDevtools } from '@/core/stores/devtools'
import { useParticipants } from '@/core/stores/participants'
import { Avatar } from '@/ui/avatars/avatar'
import type { AvatarSubject } from '@/ui/avatars/avatar-face'
import { IconChevronDown } from '@/ui/icons'
import { onDemand } from '@/ui/layers/on-demand'
import { preloadPopover, usePopover } from '@/ui/layers/popover'
import './user-menu.css'

const UserMenuPanel = onDemand(async () => (await import('./user-menu-panel')).UserMenuPanel)

function preloadPanel() {
  preloadPopover()
  UserMenuPanel.preload()
}

/** The session knows enough to stand in until the participants have arrived. */
function useOwnFace(): AvatarSubject {
  const user = useSession((session) => session.user)
  const id = user?.id || 'me'
  const name = user?.name ?? ''
  const initial = [...name][0]?.toUpperCase() ?? '?'
  return (
    useParticipants(({ byId }) => byId[id]) ?? {
      id,
      kind: 'human',
      name,
      initial,
      avatarBg: 'linear-gradient(135deg, #5b8cff, #2f6bf2)',
    }
  )
}

export function UserMenu() {
  const t = useTranslate()
  const { anchor, trigger, close } = usePopover('dialog', preloadPanel)
  const me = useOwnFace()
  const role = useCompanyRole()
  const outdated = useComputers(({ byId }) => Object.values(byId).some((computer) => computer.daemonOutdated))
  useEffect(() => void useDevtools.getState().load(), [])

  return (
    <>
      <button type="button" className="kv-user" aria-label={`${me.name} ${t(`role.${role}`)}`} {...trigger}>
        <Avatar p={me} size={38} />
        {outdated && isCompanyManager(role) && <span className="kv-light kv-user-alert" />}
        <span className="kv-user-name">
          <span className="kv-cut">{me.name}</span>
          <small>{t(`role.${role}`)}</small>
        </span>
        <IconChevronDown />
      </button>
      {anchor && <UserMenuPanel anchor={anchor} name={me.name} onClose={close} />}
    </>
  )
}
