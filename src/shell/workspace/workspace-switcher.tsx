import { useState } from 'react'
import { useBaseTranslate } from '@/core/i18n'
import { useSession } from '@/core/session/session'
import { IconChevronDown } from '@/ui/icons'
import { onDemand } from '@/ui/layers/on-demand'
import { preloadPopover, usePopover } from '@/ui/layers/popover'
import { useWorkspaceCreation } from './use-workspace-creation'
import { WorkspaceInitial } from './workspace-initial'
import './workspace-switcher.css'

const WorkspaceMenu = onDemand(async () => (await import('./workspace-menu')).WorkspaceMenu)
const InviteDialog = onDemand(async () => (await import('./invite-dialog')).InviteDialog)
const WorkspaceSettingsDialog = onDemand(async () => (await import('./settings-dialog')).WorkspaceSettingsDialog)

function preloadMenu() {
  preloadPopover()
  WorkspaceMenu.preload()
}

export function WorkspaceSwitcher() {
  const t = useBaseTranslate()
  const companies = useSession((session) => session.companies)
  const activeId = useSession((session) => session.activeCompanyId)
  const company = companies.find(({ id }) => id === activeId) ?? companies[0]
  const { anchor, trigger, close } = usePopover('dialog', preloadMenu)
  const creation = useWorkspaceCreation()
  const [dialog, setDialog] = useState<'settings' | 'invite' | null>(null)
  const closeDialog = () => setDialog(null)

  function closeMenu() {
    close()
    creation.setError(null)
  }

  return (
    <>
      <button type="button" className="kv-switcher" title={t('company.switchWorkspace')} {...trigger}>
        <WorkspaceInitial name={company?.name} />
        <span className="kv-cut">{company?.name ?? t('company.noWorkspace')}</span>
        <IconChevronDown />
      </button>
      {anchor && (
        <WorkspaceMenu anchor={anchor} current={company} creation={creation} onOpen={setDialog} onClose={closeMenu} />
      )}
      {company && dialog === 'settings' && (
        <WorkspaceSettingsDialog
          company={company}
          companyCount={companies.length}
          onInvite={() => setDialog('invite')}
          onClose={closeDialog}
        />
      )}
      {company && dialog === 'invite' && (
        <InviteDialog
          companyId={company.id}
          companyName={company.name}
          actorRole={company.role}
          onClose={closeDialog}
        />
      )}
    </>
  )
}
