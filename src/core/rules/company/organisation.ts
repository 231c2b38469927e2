import type { Department, PositionInput } from '../../api/company/org'
import { keyOfCode } from '../values'

const ORG_ERROR_CODES = [
  'org_scope_denied',
  'department_not_found',
  'department_archived',
  'department_cycle',
  'department_name_taken',
  'department_not_empty',
  'member_not_found',
  'position_not_found',
  'position_archived',
  'position_code_taken',
  'position_in_use',
  'blueprint_not_granted',
  'employee_not_found',
  'employee_departed',
  'participant_not_found',
  'project_archived',
  'project_member_not_found',
  'project_members_forbidden',
  'project_last_lead',
  'project_lead_must_be_person',
  'project_visibility_forbidden',
  'project_visibility_disabled',
] as const

export const orgErrorKey = (code: unknown) => keyOfCode('org.err.', ORG_ERROR_CODES, code)

/** Chinese names by their pronunciation, whatever language the person reads. */
export const byChineseName = (a: { name: string }, b: { name: string }) => a.name.localeCompare(b.name, 'zh-CN')

type TreeNode = Pick<Department, 'id' | 'name'> & Partial<Pick<Department, 'parentId' | 'archivedAt'>>

/** `path` holds the names from the root down: "Sales / North". */
type FlatDepartment<Node = Department> = Node & { depth: number; path: string }

/** The parents that a department can be given: all but itself and those below it. */
export function departmentChoicesExcluding<Node extends TreeNode>(
  departments: readonly Node[],
  excludedId: string | null | undefined,
): FlatDepartment<Node>[] {
  const active = departments
    .filter(({ archivedAt }) => !archivedAt)
    .sort((a, b) => byChineseName(a, b) || a.id.localeCompare(b.id))
  const ids = new Set<unknown>(active.map(({ id }) => id))
  const parentOf = ({ parentId }: Node) => (ids.has(parentId) ? parentId : null)

  // Departments that are each other's parent hang below no root, so the walk never enters such a ring.
  const below = (parentId: string | null, depth: number, prefix: string): FlatDepartment<Node>[] =>
    active
      .filter((department) => parentOf(department) === parentId && department.id !== excludedId)
      .flatMap((department) => {
        const path = prefix + department.name
        return [{ ...department, depth, path }, ...below(department.id, depth + 1, `${path} / `)]
      })
  return below(null, 0, '')
}

/** Each department followed by those below it. Archived ones are left out, and their children become roots. */
export const flattenDepartmentTree = <Node extends TreeNode>(departments: readonly Node[]) =>
  departmentChoicesExcluding(departments, null)

export const normalizePositionInput = ({ code, name, blueprintId }: PositionInput): PositionInput => ({
  code: code.trim(),
  name: name.trim(),
  blueprintId,
})

export const ORG_NAME_MAX = 80
export const COST_CENTER_MAX = 64
/** For a field's `pattern`. */
export const POSITION_CODE_PATTERN = '[a-z0-9][a-z0-9_\\-]{0,63}'
