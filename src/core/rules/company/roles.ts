import type { CompanyRole } from '../../api/account/account'
import type { BaseTranslate } from '../../i18n'
import { lookUp } from '../values'

/** Owners and admins run a company. */
export const isCompanyManager = (role: string | null | undefined) => role === 'owner' || role === 'admin'

/** A role that this client doesn't know has a member's rights. */
export const effectiveRole = (role: string | null | undefined): CompanyRole =>
  role === 'owner' || role === 'admin' ? role : 'member'

export const GRANTABLE_ROLES = ['member', 'admin'] as const

/** Whom a role may invite and remove: an owner admins and members, an admin members. */
export const outranks = (actor: string, role: string) =>
  actor === 'owner' ? role !== 'owner' : actor === 'admin' && role === 'member'

export const COMPANY_ROLE_KEYS = {
  owner: 'kovra.company.roleOwner',
  admin: 'kovra.company.roleAdmin',
  member: 'kovra.company.roleMember',
} as const

const ROLE_LABEL_KEYS = {
  owner: 'workspace.roleOwner',
  admin: 'workspace.roleAdmin',
  member: 'workspace.roleMember',
} as const

export function roleLabel(t: BaseTranslate, role: string): string {
  const key = lookUp(ROLE_LABEL_KEYS, role)
  return key ? t(key) : role
}
