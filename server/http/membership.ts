import type { CompanyMembership } from '@/core/api/account/account'
import { isCompanyManager } from '@/core/rules/company/roles'
import type { MemberRecord } from '../company/records'
import { pairId } from '../ids'
import type { Tables } from '../store/tables'
import { refused } from './refusal'

type Source = { db: Tables }

export function memberOf({ db }: Source, companyId: string, userId: string): MemberRecord | undefined {
  const member = db.members.get(pairId(companyId, userId))
  return member?.departedAt ? undefined : member
}

export const membersOf = ({ db }: Source, companyId: string) =>
  db.members.by('company', companyId).filter((member) => !member.departedAt)

export const ownerOf = (source: Source, companyId: string) =>
  membersOf(source, companyId).find(({ role }) => role === 'owner')

/** The first is the one that the person is offered. */
export function companiesOf({ db }: Source, userId: string): CompanyMembership[] {
  const tierOf = (companyId: string) => db.users.get(ownerOf({ db }, companyId)?.userId)?.tier ?? 'free'
  return db.members.by('user', userId).flatMap(({ companyId, role, departedAt }) => {
    const company = db.companies.get(companyId)
    return company && !departedAt
      ? [{ id: company.id, name: company.name, slug: company.slug, role, tier: tierOf(companyId) }]
      : []
  })
}

export const isManager = (member: MemberRecord) => isCompanyManager(member.role)

export function requireManager(member: MemberRecord): void {
  if (!isManager(member)) throw refused('manager_only')
}

export function requireOwner(member: MemberRecord): void {
  if (member.role !== 'owner') throw refused('owner_only')
}
