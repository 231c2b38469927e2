import type { CompanyCompaction, EmployeeCompaction } from '@/core/api/platform/employees'
import { COMPACTION_POLICIES } from '@/core/rules/employees/compaction'
import { MANAGED_ENGINE } from '@/core/rules/employees/engines'
import type { App } from '../app'
import { employeesOf } from '../company/participants'
import type { CompanyRecord } from '../company/records'
import { computerOf } from '../computers/computers'
import type { ComputerRecord } from '../computers/records'
import type { EmployeeRecord } from '../employees/records'
import { computerName } from './computer-views'

const DEFAULT_PROFILE = 'economy'
const minDaemonVersion = '1.0.62'

function runtimeStatusOf(computer: ComputerRecord | undefined): EmployeeCompaction['runtimeStatus'] {
  if (!computer) return 'unassigned'
  if (!computer.daemonVersion) return 'unknown'
  return computer.daemonVersion.localeCompare(minDaemonVersion, 'en', { numeric: true }) < 0 ? 'outdated' : 'ready'
}

export function employeeCompactionOf(app: App, company: CompanyRecord, employee: EmployeeRecord): EmployeeCompaction {
  const [own, inherited] = [employee.policies.compaction, company.policies.compaction]
  const computer = computerOf(app, company.id, employee.config.computerId)
  const engine = employee.config.engine ?? MANAGED_ENGINE
  return {
    agentId: employee.id,
    name: employee.name,
    engine,
    applicable: engine === MANAGED_ENGINE,
    runtimeStatus: runtimeStatusOf(computer),
    computerName: computer && computerName(computer),
    computerDaemonVersion: computer?.daemonVersion,
    minDaemonVersion,
    employeeProfile: own ?? null,
    effective: COMPACTION_POLICIES[own ?? inherited ?? DEFAULT_PROFILE],
    source: own ? 'employee' : inherited ? 'company' : 'default',
    companyEffective: COMPACTION_POLICIES[inherited ?? DEFAULT_PROFILE],
  }
}

export function companyCompactionOf(app: App, company: CompanyRecord): CompanyCompaction {
  const { compaction } = company.policies
  return {
    companyProfile: compaction ?? null,
    companyEffective: COMPACTION_POLICIES[compaction ?? DEFAULT_PROFILE],
    companySource: compaction ? 'company' : 'default',
    hasEntitlement: company.entitlement !== null,
    globalDefault: COMPACTION_POLICIES[DEFAULT_PROFILE],
    globalDefaultSource: 'default',
    minDaemonVersion,
    employees: employeesOf(app, company.id).map((employee) => employeeCompactionOf(app, company, employee)),
  }
}
