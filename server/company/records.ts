import type { CompanyRole } from '@/core/api/account/account'
import type { Iso } from '@/core/api/common'
import type { GrantableRole } from '@/core/api/company/companies'
import type { PresenceStatus } from '@/core/api/company/participants'
import type { Language } from '../account/records'
import { Table } from '../store/table'
import { type OfCompany, ofCompany } from '../store/tables'

export interface CompanyRecord {
  id: string
  name: string
  slug: string
  language: Language
  flags: Record<string, boolean>
  platformProvisioning: boolean
  presignsUploads: boolean
  createdAt: Iso
  updateAvailable?: boolean
  seatLimits?: { agents: number; humans: number }
  credits?: { granted: number; used: number }
}

export interface MemberRecord extends OfCompany {
  userId: string
  role: CompanyRole
  title: string | null
  joinedAt: Iso
  /** Those who left stay listed, or their messages would lose their author. */
  departedAt: Iso | null
  /** Shown until the person connects. */
  usualStatus: PresenceStatus
}

export interface InvitationRecord extends OfCompany {
  tokenHash: string
  inviterId: string
  email?: string
  role: GrantableRole
  note: string | null
  maxUses: number
  acceptedBy: string[]
  lastAcceptedAt?: Iso
  lastOpenedAt?: Iso
  expiresAt: Iso
  revoked: boolean
}

export const tables = () => ({
  companies: new Table<CompanyRecord>(),
  members: new Table<MemberRecord, 'company' | 'user'>({
    company: (member) => member.companyId,
    user: (member) => member.userId,
  }),
  invitations: ofCompany<InvitationRecord>(),
})

declare module '../store/tables' {
  interface Tables extends ReturnType<typeof tables> {}
}
