import type { OrgSnapshot } from '@/core/api/company/org'
import { membersOf } from '../http/membership'
import { type Call, inCompany } from '../http/route'
import { employeesOf } from './participants'

export const grantedBlueprintIds = ({ db, company }: Call) =>
  db.blueprintGrants.by('company', company.id).flatMap(({ blueprintId, revokedAt }) => (revokedAt ? [] : blueprintId))

function orgOf(call: Call): OrgSnapshot {
  const { db, company } = call
  const members = membersOf(call, company.id)
  const employees = employeesOf(call, company.id)
  const blueprintName = (id: string | null) => db.blueprints.by('blueprint', id ?? '').at(-1)?.name ?? null
  const granted = grantedBlueprintIds(call)
  return {
    departments: db.departments.by('company', company.id).map(({ companyId: _, ...department }) => ({
      ...department,
      employeeCount: employees.filter(({ departmentId }) => departmentId === department.id).length,
      memberCount: members.filter(({ departmentId }) => departmentId === department.id).length,
    })),
    positions: db.positions.by('company', company.id).map(({ id, companyId, ...position }) => ({
      ...position,
      blueprintName: blueprintName(position.blueprintId),
      blueprintGranted: granted.includes(position.blueprintId ?? ''),
      employeeCount: employees.filter(({ positionCode }) => positionCode === position.code).length,
    })),
    members: members.flatMap(({ userId, role, departmentId }) => {
      const user = db.users.get(userId)
      return user ? { userId, role, departmentId, name: user.name, email: user.email } : []
    }),
    employees: employees.map(({ id, name, role, departmentId, positionCode, blueprint }) => ({
      id,
      name,
      role,
      departmentId,
      positionCode,
      blueprintId: blueprint?.id ?? null,
    })),
    blueprints: granted.map((id) => ({ id, name: blueprintName(id) ?? id })),
  }
}

/** Every member may read it: a document's author chooses its editors from it. */
export const orgRoutes = [inCompany('GET /kovra/org', orgOf)]
