import type { CompanyRole } from './account'
import type { Iso } from './common'

export interface Company {
  id: string
  name: string
  slug: string
}

export interface Member {
  id: string
  name: string
  email: string
  role: CompanyRole
  avatarUrl?: string | null
  joinedAt: Iso
}

/** Nobody is invited or promoted to be the owner. */
export type GrantableRole = Exclude<CompanyRole, 'owner'>

export type InvitationStatus = 'active' | 'revoked' | 'expired' | 'consumed'

export interface Invitation {
  id: string
  email?: string
  role: GrantableRole
  status: InvitationStatus
  note?: string | null
  expiresAt: Iso
  useCount: number
  maxUses: number
  lastAcceptedAt?: Iso
  /** Only in the answer of the creation. */
  url?: string
  emailDelivery?: { attempted: boolean; ok: boolean; error?: string; skipped?: 'no_email_config' }
}

export type InvitationInput = { role: GrantableRole; note: string | null } & (
  | { multiUse: true }
  | { email: string; sendEmail: boolean }
)

export interface InvitationPreview {
  status: 'valid' | 'not_found' | 'revoked' | 'expired' | 'consumed' | 'wrong_email' | 'already_member'
  invitation?: { company: Company; inviterName?: string; role: GrantableRole; note?: string | null; email?: string }
}
