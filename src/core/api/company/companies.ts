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

export const listCompanies = () => get<CompanyMembership[]>('/companies')
export const createCompany = (name: string) => postOnce<CompanyMembership>('/companies', { name })
export const deleteCompany = (companyId: string, confirmation: string) =>
  del<DeletedCompany>(path`/companies/${companyId}`, { confirmation })
export const listWorkspaceMembers = (companyId: string) => get<Member[]>(path`/companies/${companyId}/members`)
export const updateWorkspaceMemberRole = (companyId: string, memberId: string, role: GrantableRole) =>
  patch<ChangedMember>(path`/companies/${companyId}/members/${memberId}`, { role })
export const removeWorkspaceMember = (companyId: string, memberId: string) =>
  del(path`/companies/${companyId}/members/${memberId}`)
export const listInvitations = (companyId: string) => get<Invitation[]>(path`/companies/${companyId}/invitations`)
export const createInvitation = (companyId: string, invitation: InvitationInput) =>
  post<Invitation>(path`/companies/${companyId}/invitations`, invitation)
export const revokeInvitation = (companyId: string, invitationId: string) =>
  del(path`/companies/${companyId}/invitations/${invitationId}`)
export const previewInvitation = (token: string) => get<InvitationPreview>(path`/invitations/${token}`)
export const acceptInvitation = (token: string) => post<AcceptedInvitation>(path`/invitations/${token}/accept`, {})
