import type { CompanyMembership, CompanyRole } from '../account/account'
import type { Iso } from '../common'
import { del, get, patch, path, post, postOnce } from '../request'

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
  invitation?: {
    company: Company
    inviterName?: string
    role: GrantableRole | 'owner'
    note?: string | null
    email?: string
  }
}

export interface DeletedCompany {
  nextCompanyId: string | null
}

export interface ChangedMember {
  member: Member
}

export interface AcceptedInvitation {
  company: Company
}

export const companiesApi = {
  listCompanies: () => get<CompanyMembership[]>('/companies'),
  createCompany: (name: string) => postOnce<CompanyMembership>('/companies', { name }),
  deleteCompany: (companyId: string, confirmation: string) =>
    del<DeletedCompany>(path`/companies/${companyId}`, { confirmation }),

  listWorkspaceMembers: (companyId: string) => get<Member[]>(path`/companies/${companyId}/members`),
  updateWorkspaceMemberRole: (companyId: string, memberId: string, role: GrantableRole) =>
    patch<ChangedMember>(path`/companies/${companyId}/members/${memberId}`, { role }),
  removeWorkspaceMember: (companyId: string, memberId: string) =>
    del(path`/companies/${companyId}/members/${memberId}`),

  listInvitations: (companyId: string) => get<Invitation[]>(path`/companies/${companyId}/invitations`),
  createInvitation: (companyId: string, invitation: InvitationInput) =>
    post<Invitation>(path`/companies/${companyId}/invitations`, invitation),
  revokeInvitation: (companyId: string, invitationId: string) =>
    del(path`/companies/${companyId}/invitations/${invitationId}`),
  previewInvitation: (token: string) => get<InvitationPreview>(path`/invitations/${token}`),
  acceptInvitation: (token: string) => post<AcceptedInvitation>(path`/invitations/${token}/accept`, {}),
}
