import type { AdminEmployeeRow } from '@/core/api/employees/employees'
import { isStranded } from '@/core/rules/platform/company-detail'

export type StateFilter = 'all' | 'active' | 'departed'

export function employeeRunState(row: AdminEmployeeRow) {
  if (row.departedAt) return 'departed'
  if (!isStranded(row)) return 'running'
  return row.computerStatus === 'revoked' ? 'revoked' : 'offline'
}

export const canStartNewSession = ({ departedAt, blueprint, computer }: AdminEmployeeRow) =>
  !departedAt && Boolean(blueprint || (computer && computer.kind !== 'cloud'))

export const blueprintLabel = ({ blueprint }: AdminEmployeeRow) =>
  blueprint && `${blueprint.code} v${blueprint.version}`

export function visibleRows(rows: readonly AdminEmployeeRow[], filter: StateFilter, search: string) {
  const query = search.trim().toLowerCase()
  return rows.filter(
    ({ person, departedAt, department, positionCode, positionName }) =>
      (filter === 'all' || Boolean(departedAt) === (filter === 'departed')) &&
      [person.name, person.role, department, positionCode, positionName].some((text) =>
        text?.toLowerCase().includes(query),
      ),
  )
}
