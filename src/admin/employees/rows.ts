import type { AdminEmployeeRow } from '@/core/api/employees/employees'

export type StateFilter = 'all' | 'active' | 'departed'

/** A cloud computer sleeps between runs, and its employee is none the worse for it. */
export function employeeRunState({ departedAt, computer, computerStatus }: AdminEmployeeRow) {
  if (departedAt) return 'departed'
  if (computerStatus === 'revoked') return 'revoked'
  return computer && computer.kind !== 'cloud' && computer.status === 'offline' ? 'offline' : 'running'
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
