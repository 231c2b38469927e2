import type { Invitation } from '@/core/api/company/companies'
import { formatRelativeDistance } from '@/core/format/relative-time'
import { type BaseTranslate, useBaseTranslate } from '@/core/i18n'
import { roleLabel } from '@/core/rules/company/roles'
import { lookUp } from '@/core/rules/values'
import { Badge } from '@/ui/badge'
import { Button } from '@/ui/button'
import { useRequest } from '@/ui/use-request'

const PAST_STATUS_KEYS = {
  revoked: 'invite.statusRevoked',
  expired: 'invite.statusExpired',
  consumed: 'invite.statusUsed',
} as const

function statusKeyOf({ status, email }: Invitation) {
  if (status === 'active') return email ? 'invite.statusAwaiting' : 'invite.statusShareable'
  return lookUp(PAST_STATUS_KEYS, status)
}

function detailsOf(
  { email, status, useCount, maxUses, expiresAt, lastAcceptedAt, note }: Invitation,
  t: BaseTranslate,
) {
  const parts = [
    !email && t('invite.useCount', { used: useCount, max: maxUses }),
    status === 'active' && t('invite.expiresIn', { when: formatRelativeDistance(expiresAt) }),
    status === 'consumed' &&
      lastAcceptedAt &&
      t('invite.lastAccepted', { when: formatRelativeDistance(lastAcceptedAt) }),
    note && `· ${note}`,
  ]
  // Every part but the first brings its own dot.
  return parts.filter(Boolean).join(' ').replace(/^· /, '')
}

interface InvitationRowProps {
  invitation: Invitation
  onRevoke?(): Promise<unknown>
  onReissue?(): void
  reissuing?: boolean
  historical?: boolean
}

export function InvitationRow({ invitation, onRevoke, onReissue, reissuing, historical }: InvitationRowProps) {
  const t = useBaseTranslate()
  const revocation = useRequest()
  const isActive = invitation.status === 'active'
  const statusKey = statusKeyOf(invitation)
  return (
    <li className="kv-invitation" data-historical={historical}>
      <span className="kv-row-main">
        <span className="flex items-center gap-2">
          <b className="kv-row-title kv-cut">{invitation.email || t('invite.shareableLabel')}</b>
          {statusKey && (
            <Badge tone={isActive ? 'blue' : 'gray'} compact>
              {t(statusKey)}
            </Badge>
          )}
          <span className="kv-row-meta flex-none">{roleLabel(t, invitation.role)}</span>
        </span>
        <span className="kv-row-meta">{detailsOf(invitation, t)}</span>
      </span>
      {isActive && !historical && onRevoke && (
        <span className="flex gap-1">
          {onReissue && (
            <Button
              size="small"
              title={t('invite.reissueTitle')}
              busy={reissuing}
              disabled={revocation.busy}
              onClick={onReissue}
            >
              {t(reissuing ? 'invite.reissuingBtn' : 'invite.reissueBtn')}
            </Button>
          )}
          <Button
            size="small"
            variant="ghost-danger"
            busy={revocation.busy}
            disabled={reissuing}
            onClick={() => revocation.run(onRevoke)}
          >
            {t('invite.revokeBtn')}
          </Button>
        </span>
      )}
    </li>
  )
}
