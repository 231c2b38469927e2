import type { CompanyRole } from '@/core/api/account/account'
import type { Invitation } from '@/core/api/company/companies'
import { useBaseTranslate } from '@/core/i18n'
import { outranks } from '@/core/rules/company/roles'
import { Spinner } from '@/ui/button'
import { FieldError } from '@/ui/forms/form-field'
import { Fold } from '@/ui/page/fold'
import { LoadFailed } from '@/ui/states'
import { InvitationRow } from './invitation-row'
import type { Invitations } from './use-invitations'

interface InvitationListsProps {
  invitations: Invitations
  actorRole: CompanyRole
  onReissueStart(): void
}

export function InvitationLists({ invitations, actorRole, onReissueStart }: InvitationListsProps) {
  const t = useBaseTranslate()
  const { list, changeError, reissuingId, revoke, reissueInvite } = invitations
  const pending = list.data?.filter(({ status }) => status === 'active') ?? []
  const past = list.data?.filter(({ status }) => status !== 'active') ?? []

  function reissuerOf(invitation: Invitation) {
    if (!invitation.email) return undefined
    return () => {
      onReissueStart()
      void reissueInvite(invitation)
    }
  }

  return (
    <section className="kv-workspace-section">
      <div>
        <h3 className="kv-card-title">
          {t('invite.pendingTitle')}
          {list.data && <small>{pending.length}</small>}
          {list.loading && (
            <small role="status" className="ml-auto flex items-center gap-2">
              <Spinner />
              {t('invite.loading')}
            </small>
          )}
        </h3>
        <p className="kv-row-meta">{t('invite.onceOnlyHint')}</p>
      </div>
      {list.data && pending.length === 0 && <p className="kv-workspace-quiet">{t('invite.noPending')}</p>}
      <ul className="kv-workspace-rows">
        {pending.map((invitation) => (
          <InvitationRow
            key={invitation.id}
            invitation={invitation}
            reissuing={invitation.id === reissuingId}
            onRevoke={outranks(actorRole, invitation.role) ? () => revoke(invitation) : undefined}
            onReissue={reissuerOf(invitation)}
          />
        ))}
      </ul>
      {past.length > 0 && (
        <Fold summary={t('invite.showPast', { n: past.length, s: past.length === 1 ? '' : 's' })}>
          <ul className="kv-workspace-rows">
            {past.map((invitation) => (
              <InvitationRow key={invitation.id} invitation={invitation} historical />
            ))}
          </ul>
        </Fold>
      )}
      {changeError && <FieldError>{changeError}</FieldError>}
      {list.error && !list.loading && <LoadFailed error={list.error} onRetry={list.reload} />}
    </section>
  )
}
