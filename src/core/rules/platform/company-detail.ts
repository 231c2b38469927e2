import type { CompanySeatUsage, PlatformCompanyDetail } from '../../api/platform/companies'
import type { EmployeeDirectoryRow, PlatformEmployee } from '../../api/platform/fleet'
import { isInService } from '../computers/placement'
import { isManagedProfile } from '../employees/engines'

type Staff = Pick<PlatformCompanyDetail, 'employees'>

export const activeEmployees = ({ employees }: Staff) => employees.filter(({ departedAt }) => !departedAt)

export const pairedComputers = ({ computers }: Pick<PlatformCompanyDetail, 'computers'>) =>
  computers.filter(isInService)

export const isComputerOnline = ({ status }: { status: string }) => status !== 'offline'

export const employeesBehind = (detail: Staff, latest: Map<string, number>) =>
  activeEmployees(detail).filter(
    ({ managedBy, blueprintId = '', blueprintVersion }) =>
      managedBy === 'platform' && (blueprintVersion ?? Infinity) < (latest.get(blueprintId) ?? 0),
  )

export function companySeatUsage(detail: PlatformCompanyDetail): CompanySeatUsage {
  const seated = activeEmployees(detail)
  const platformModelUsed = seated.filter(({ providerProfile }) => isManagedProfile(providerProfile)).length
  return detail.seatUsage ?? { used: seated.length, platformModelUsed, exemptSteward: null, stewardBlueprintId: null }
}

/** Whether a new employee of this template takes a seat. The first steward is free. */
export const countsAgainstSeats = (detail: Staff, { stewardBlueprintId }: CompanySeatUsage, blueprintId: string) =>
  blueprintId !== stewardBlueprintId || activeEmployees(detail).some((each) => each.blueprintId === blueprintId)

export const stewardExemptNote = (steward: { name: string } | null) =>
  steward ? `（不含企业管家「${steward.name}」）` : ''

export const isPlatformManagedEmployee = ({ managedBy, blueprintId, departedAt }: PlatformEmployee) =>
  managedBy === 'platform' && Boolean(blueprintId) && !departedAt

export const canUpgradeToTarget = (row: EmployeeDirectoryRow) =>
  isPlatformManagedEmployee(row) && (row.targetVersion ?? 0) > (row.blueprintVersion ?? Infinity)

/** Its computer is away or gone, so it can't work. */
export const isStranded = ({ departedAt, computerStatus }: EmployeeDirectoryRow) =>
  !departedAt && (computerStatus === 'offline' || computerStatus === 'revoked')
