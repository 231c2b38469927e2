import type { App } from '../app'
import type { DepartmentRecord, MemberRecord } from './records'

/** Nearest first. */
export function departmentAndAbove({ db }: App, departmentId: string | null | undefined): DepartmentRecord[] {
  const chain: DepartmentRecord[] = []
  let next = db.departments.get(departmentId)
  // Lines lost from the journal can leave two departments as each other's parent.
  while (next && !chain.includes(next)) {
    chain.push(next)
    next = db.departments.get(next.parentId)
  }
  return chain
}

const isHead = ({ userId }: MemberRecord, { headUserId, archivedAt }: DepartmentRecord) =>
  headUserId === userId && !archivedAt

/** The department itself, or one above it. */
export const headsDepartment = (app: App, member: MemberRecord, departmentId: string | null | undefined) =>
  departmentAndAbove(app, departmentId).some((department) => isHead(member, department))

/** The nearest head at or above the department. */
export const headOver = (app: App, departmentId: string | null | undefined) =>
  departmentAndAbove(app, departmentId).find(({ headUserId, archivedAt }) => headUserId && !archivedAt)?.headUserId ??
  null

/** Why an alert about an employee is left to owners and admins, if it is. */
export function whyNoHead(app: App, departmentId: string | null) {
  if (!departmentId) return 'no_department'
  return headOver(app, departmentId) ? null : 'no_head'
}

export const departmentsHeadedBy = ({ db }: App, member: MemberRecord) =>
  db.departments.by('company', member.companyId).filter((department) => isHead(member, department))

/** The department itself, or one below it. */
export const worksIn = (app: App, member: MemberRecord, departmentId: string) =>
  departmentAndAbove(app, member.departmentId).some(({ id }) => id === departmentId)
