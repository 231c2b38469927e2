import type { Department, OrgSnapshot } from '@/core/api/company/org'

/** Those with digital employees and no head on their way up: their approvals can only go to owners and admins. */
export function departmentsMissingHead(departments: readonly Department[]): Set<string> {
  const byId = new Map<string | null, Department>(departments.map((department) => [department.id, department]))
  function isLed(department: Department): boolean {
    const visited = new Set<Department>()
    for (let at: Department | undefined = department; at && !visited.has(at); at = byId.get(at.parentId)) {
      if (at.headUserId) return true
      visited.add(at)
    }
    return false
  }
  return new Set(
    departments.filter((each) => !each.archivedAt && each.employeeCount > 0 && !isLed(each)).map(({ id }) => id),
  )
}

export const departmentNameOf = ({ departments }: OrgSnapshot, id: string | null) =>
  departments.find((department) => department.id === id)?.name ?? id
