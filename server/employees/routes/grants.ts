import type { DesktopGrants } from '@/core/api/computers/desktops'
import type { AgentGrants } from '@/core/api/employees/agent-access'
import { accessTo, grantAccess } from '../../company/access'
import { audit } from '../../company/audit'
import { employeesOf, nameOf } from '../../company/participants'
import { isManager, memberOf, membersOf } from '../../http/membership'
import { conflict, forbidden, found, invalid } from '../../http/refusal'
import { asManager, type Call, inCompany } from '../../http/route'
import type { EmployeeRecord, GrantRecord } from '../records'
import { namedEmployee } from './named'

function grantor(call: Call): EmployeeRecord {
  const employee = namedEmployee(call)
  if (!accessTo(call, call.member, employee).manage) throw forbidden('You cannot decide who uses this employee')
  return employee
}

/** Owners and admins need no grant. */
const plainMembers = (call: Call) =>
  membersOf(call, call.company.id)
    .filter((member) => !isManager(member))
    .map(({ userId }) => ({ id: userId, name: nameOf(call, userId) ?? userId }))

const candidatesOf = (call: Call) => ({
  people: plainMembers(call),
  departments: call.db.departments
    .by('company', call.company.id)
    .filter(({ archivedAt }) => !archivedAt)
    .map(({ id, name }) => ({ id, name })),
})

function auditGrant(call: Call, kind: string, { companyId, employeeId, grantee, right, appId }: GrantRecord): void {
  audit(call, {
    kind,
    companyId,
    objectId: employeeId,
    forCompany: true,
    detail: { agentId: employeeId, granteeType: grantee.type, granteeId: grantee.id, right, appId },
  })
}

function revoke(call: Call, grant: GrantRecord | undefined): void {
  auditGrant(call, 'agent_access_revoked', found(grant, 'Grant'))
  call.db.grants.remove(grant ?? [])
}

function desktopOwner(call: Call): EmployeeRecord {
  const agentId = call.query('agentId')
  return found(
    employeesOf(call, call.company.id).find(
      ({ id, config }) => config.computerId === call.param('id') && id === (agentId ?? id),
    ),
    'Desktop',
  )
}

function desktopGrantsOf(call: Call, employee: EmployeeRecord): DesktopGrants {
  const grants = call.db.grants.by('employee', employee.id)
  return {
    grants: grants.flatMap(({ grantee: { id }, right, appId }) =>
      right === 'use' ? [] : { userId: id, name: nameOf(call, id), mode: right, allowedAppId: appId },
    ),
    candidates: plainMembers(call).map(({ id, name }) => ({ userId: id, name })),
  }
}

const desktopGrantOf = (call: Call, employee: EmployeeRecord) =>
  call.db.grants
    .by('employee', employee.id)
    .find(({ right, grantee }) => right !== 'use' && grantee.id === call.param('userId'))

export const grantRoutes = [
  inCompany('GET /kovra/agent-access/:id/grants', (call): AgentGrants => {
    const grants = call.db.grants.by('employee', grantor(call).id).filter(({ right }) => right === 'use')
    return {
      candidates: candidatesOf(call),
      grants: grants.map(({ id, grantee, approvalId, grantedBy }) => {
        const by = call.db.users.get(grantedBy)
        const name = call.db.departments.get(grantee.id)?.name ?? nameOf(call, grantee.id)
        return {
          id,
          grantee: { ...grantee, name },
          viaApproval: approvalId !== null,
          grantedBy: by && { name: by.name },
        }
      }),
    }
  }),
  inCompany('POST /kovra/agent-access/:id/grants', (call) => {
    const employee = grantor(call)
    const type = call.body.oneOf('granteeType', ['company', 'department', 'user'])
    const id = type === 'company' ? '' : call.body.text('granteeId')
    const { people, departments } = candidatesOf(call)
    if (id && !(type === 'user' ? people : departments).some((each) => each.id === id))
      throw invalid('Access cannot be granted to them')
    auditGrant(call, 'agent_access_granted', grantAccess(call, employee, { type, id }, { grantedBy: call.user.id }))
  }),
  inCompany('DELETE /kovra/agent-access/:id/grants/:grantId', (call) =>
    revoke(
      call,
      call.db.grants
        .by('employee', grantor(call).id)
        .find(({ id, right }) => id === call.param('grantId') && right === 'use'),
    ),
  ),

  asManager('GET /kovra/desktops/:id/grants', (call): DesktopGrants => desktopGrantsOf(call, desktopOwner(call))),
  asManager('PUT /kovra/desktops/:id/grants/:userId', (call): DesktopGrants => {
    const { body } = call
    const employee = desktopOwner(call)
    const member = found(memberOf(call, call.company.id, call.param('userId')), 'Member')
    if (isManager(member)) throw conflict('Owners and admins see every computer already', 'already_allowed')
    const appId =
      'allowedAppId' in body.fields ? body.optionalText('allowedAppId', 200) : desktopGrantOf(call, employee)?.appId
    const terms = { right: body.oneOf('mode', ['view', 'control']), appId, grantedBy: call.user.id }
    auditGrant(call, 'agent_access_granted', grantAccess(call, employee, { type: 'user', id: member.userId }, terms))
    return desktopGrantsOf(call, employee)
  }),
  asManager('DELETE /kovra/desktops/:id/grants/:userId', (call): DesktopGrants => {
    const employee = desktopOwner(call)
    revoke(call, desktopGrantOf(call, employee))
    return desktopGrantsOf(call, employee)
  }),
]
