import type { CompanyRole } from '../account/account'
import type { Iso, Named } from '../common'
import { get, patch, path, post, postOnce, put } from '../request'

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

export const org = () => get<OrgSnapshot>('/kovra/org')
export const createDepartment = (department: DepartmentInput) => postOnce('/kovra/org/departments', department)
export const updateDepartment = (id: string, changes: Partial<DepartmentInput>) =>
  patch(path`/kovra/org/departments/${id}`, changes)
export const archiveDepartment = (id: string, archived: boolean) =>
  post(path`/kovra/org/departments/${id}/archive`, { archived })
export const createPosition = (position: PositionInput) => postOnce('/kovra/org/positions', position)
export const updatePosition = (code: string, changes: Partial<Omit<PositionInput, 'code'>>) =>
  patch(path`/kovra/org/positions/${code}`, changes)
export const archivePosition = (code: string, archived: boolean) =>
  post(path`/kovra/org/positions/${code}/archive`, { archived })
export const setMemberDepartment = (memberId: string, departmentId: string | null) =>
  put(path`/kovra/org/members/${memberId}`, { departmentId })
export const setEmployeeOrg = (agentId: string, placement: Partial<OrgPlacement>) =>
  put(path`/kovra/org/employees/${agentId}`, placement)
