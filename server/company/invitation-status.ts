import type { InvitationStatus } from '@/core/api/company/companies'
import { fromNow, HOUR, hasPassed } from '../time'
import type { InvitationRecord } from './records'

export function invitationStatus({ revoked, acceptedBy, maxUses, expiresAt }: InvitationRecord): InvitationStatus {
  if (revoked) return 'revoked'
  if (acceptedBy.length >= maxUses) return 'consumed'
  return hasPassed(expiresAt) ? 'expired' : 'active'
}

/**
 * Whoever follows a link must sign in before they can accept it, and the request for a code doesn't name the link.
 * So a link lets new addresses get a code, but only for an hour after someone has opened it.
 */
export function admits(invitation: InvitationRecord, email: string): boolean {
  if (invitationStatus(invitation) !== 'active') return false
  return invitation.email ? invitation.email === email : (invitation.lastOpenedAt ?? '') > fromNow(-HOUR)
}
