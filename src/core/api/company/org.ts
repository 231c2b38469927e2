import type { CompanyRole } from '../account/account'
import type { Iso, Named } from '../common'
import { get, patch, path, post, put } from '../request'

export interface DepartmentInput {
  name: string
  parentId: string | null
  headUserId: string | null
  costCenterCode: string | null
}

export interface Department extends DepartmentInput {
  id: string
  archivedAt: Iso | null
  employeeCount: number
  memberCount: number
}

export interface PositionInput {
  code: string
  name: string
  blueprintId: string | null
}

export interface Position extends PositionInput {
  blueprintName: string | null
  blueprintGranted: boolean
  archivedAt: Iso | null
  employeeCount: number
}

export interface OrgMember {
  userId: string
  name: string
  email: string
  role: CompanyRole
  departmentId: string | null
}

export interface OrgPlacement {
  departmentId: string | null
  positionCode: string | null
}

export interface OrgEmployee extends Named, OrgPlacement {
  role: string | null
  blueprintId: string | null
}

export interface OrgSnapshot {
  departments: Department[]
  positions: Position[]
  members: OrgMember[]
  employees: OrgEmployee[]
  /** The templates granted to the company. */
  blueprints: Named[]
}

export const orgApi = {
  org: () => get<OrgSnapshot>('/kovra/org'),

  createDepartment: (department: DepartmentInput) => post('/kovra/org/departments', department),
  updateDepartment: (id: string, changes: Partial<DepartmentInput>) =>
    patch(path`/kovra/org/departments/${id}`, changes),
  archiveDepartment: (id: string, archived: boolean) => post(path`/kovra/org/departments/${id}/archive`, { archived }),

  createPosition: (position: PositionInput) => post('/kovra/org/positions', position),
  updatePosition: (code: string, changes: Partial<Omit<PositionInput, 'code'>>) =>
    patch(path`/kovra/org/positions/${code}`, changes),
  archivePosition: (code: string, archived: boolean) => post(path`/kovra/org/positions/${code}/archive`, { archived }),

  setMemberDepartment: (memberId: string, departmentId: string | null) =>
    put(path`/kovra/org/members/${memberId}`, { departmentId }),
  setEmployeeOrg: (agentId: string, placement: Partial<OrgPlacement>) =>
    put(path`/kovra/org/employees/${agentId}`, placement),
}
