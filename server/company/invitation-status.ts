import type { InvitationStatus } from '@/core/api/companies'
import type { InvitationRecord } from '../store/records'
import { hasPassed } from '../time'

export function invitationStatus({ revoked, acceptedBy, maxUses, expiresAt }: InvitationRecord): InvitationStatus {
  if (revoked) return 'revoked'
  if (acceptedBy.length >= maxUses) return 'consumed'
  return hasPassed(expiresAt) ? 'expired' : 'active'
}

/** An open link counts for every address: whoever follows it must be able to sign in before they can accept it. */
export const isOpenFor = (invitation: InvitationRecord, email: string) =>
  invitationStatus(invitation) === 'active' && (invitation.email ?? email) === email
