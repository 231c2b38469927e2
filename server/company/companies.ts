import type { CompanyMembership } from '@/core/api/account/account'
import type { ChangedMember, DeletedCompany, Member } from '@/core/api/company/companies'
import { ORG_NAME_MAX } from '@/core/rules/company/organisation'
import type { App } from '../app'
import { companiesOf, memberOf, membersOf, requireOwner } from '../http/membership'
import { createOnce } from '../http/once'
import { forbidden, found, invalid, refused } from '../http/refusal'
import { asManager, asOwner, type Call, inCompany, type PersonCall, signedIn } from '../http/route'
import { newId } from '../ids'
import type { Row, Table } from '../store/table'
import { now } from '../time'
import { avatarUrlOf } from './participants'
import type { CompanyRecord, MemberRecord } from './records'
import { announceMembership, depart, join } from './roster'

type Plan = Pick<CompanyRecord, 'flagOverrides' | 'entitlement' | 'platformProvisioning'>

export function addCompany({ db }: App, name: string, plan: Plan): CompanyRecord {
  const id = newId('co-')
  const slug = [...(name.toLowerCase().match(/[a-z0-9]+/g) ?? []), id.slice(-6)].join('-')
  const language = /\p{Script=Han}/u.test(name) ? 'zh-CN' : 'en'
  return db.companies.put({ id, name, slug, language, createdAt: now(), policies: {}, presignsUploads: true, ...plan })
}

function createCompany(call: PersonCall): CompanyMembership {
  if (call.settings.platformProvisioning) throw forbidden('Companies are set up by the platform', 'self_serve_disabled')
  const plan = { flagOverrides: { kovra_group_admin: true }, entitlement: null, platformProvisioning: false }
  const { id, name, slug } = createOnce(call, 'Company', call.db.companies, () => {
    const company = addCompany(call, call.body.text('name', ORG_NAME_MAX), plan)
    join(call, company.id, call.user.id, 'owner')
    return company
  })
  return { id, name, slug, role: 'owner' }
}

export function eraseCompany(app: App, companyId: string, byUserId: string): void {
  const { db, store, vault } = app
  announceMembership(app, companyId, 'workspace_deleted', byUserId)
  for (const file of db.files.all()) if (file.companyId === companyId) store.afterSave(() => vault.erase(file))
  for (const table of Object.values<Table<Row>>(db)) {
    table.remove(table.all().filter((record) => 'companyId' in record && record.companyId === companyId))
  }
  db.companies.remove({ id: companyId })
}

function toMember(app: App, { userId, role, joinedAt }: MemberRecord): Member {
  const user = found(app.db.users.get(userId), 'Member')
  return { id: userId, name: user.name, email: user.email, role, avatarUrl: avatarUrlOf(app, user), joinedAt }
}

function otherThanOwner(call: Call): MemberRecord {
  const member = found(memberOf(call, call.company.id, call.param('id')), 'Member')
  if (member.role === 'owner') throw forbidden('The owner stays the owner')
  return member
}

export const companyRoutes = [
  signedIn('GET /companies', (call) => companiesOf(call, call.user.id)),
  signedIn('POST /companies', createCompany),

  asOwner('DELETE /companies/:companyId', (call): DeletedCompany => {
    if (call.body.rawText('confirmation') !== call.company.name) throw invalid('That is not the company’s name')
    const next = companiesOf(call, call.user.id).find(({ id }) => id !== call.company.id)
    if (!next) throw refused('only_company')
    eraseCompany(call, call.company.id, call.user.id)
    return { nextCompanyId: next.id }
  }),

  inCompany('GET /companies/:companyId/members', (call) =>
    membersOf(call, call.company.id).map((member) => toMember(call, member)),
  ),

  asOwner('PATCH /companies/:companyId/members/:id', (call): ChangedMember => {
    const member = call.db.members.update(otherThanOwner(call), { role: call.body.oneOf('role', ['member', 'admin']) })
    announceMembership(call, call.company.id, 'role_changed', member.userId)
    return { member: toMember(call, member) }
  }),

  asManager('DELETE /companies/:companyId/members/:id', (call) => {
    const member = otherThanOwner(call)
    if (member.role === 'admin') requireOwner(call.member)
    depart(call, member)
  }),
]
