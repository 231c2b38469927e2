import { useEffect } from 'react'
import { api } from '@/core/api'
import { useBaseTranslate } from '@/core/i18n'
import { usePairingCode } from '@/core/session/pairing-code'
import { rememberContext, useSession } from '@/core/session/session'
import type { Slots } from '@/core/slots'
import { ws } from '@/core/transport/socket'
import { ModalDialog } from '@/ui/layers/modal-dialog'
import { useRequest } from '@/ui/use-request'
import { DeleteWorkspaceSection } from './delete-workspace-section'
import { MembersSection } from './members-section'
import './dialogs.css'

export function WorkspaceSettingsDialog({
  company,
  companyCount,
  onInvite,
  onClose,
}: Slots['WorkspaceSettingsDialog']) {
  const t = useBaseTranslate()
  const deletion = useRequest()
  useEffect(() => usePairingCode.getState().clear, [])

  async function deleteWorkspace(confirmation: string) {
    const { nextCompanyId } = await api.deleteCompany(company.id, confirmation)
    const isSameContext = rememberContext()
    // A change of the active company renews the socket by itself.
    if (useSession.getState().removeCompany(company.id, nextCompanyId) && isSameContext()) void ws.reconnect()
    onClose()
  }

  return (
    <ModalDialog
      title={t('workspace.settingsTitle')}
      subtitle={company.name}
      width={620}
      className="kv-workspace-dialog"
      held={deletion.busy}
      onClose={onClose}
    >
      <MembersSection key={company.id} company={company} onInvite={onInvite} />
      {company.role === 'owner' && (
        <DeleteWorkspaceSection
          name={company.name}
          isOnlyOne={companyCount <= 1}
          deleting={deletion.busy}
          error={deletion.error}
          onDelete={(confirmation) => deletion.run(() => deleteWorkspace(confirmation))}
        />
      )}
    </ModalDialog>
  )
}
