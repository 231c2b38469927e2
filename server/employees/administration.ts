// What owners, admins and operators learn about an employee.
import type { Iso } from '@/core/api/common'
import type { AdminEmployeeRow, EmployeeAdministration } from '@/core/api/employees/employees'
import { isConfigLocked } from '@/core/rules/employees/hiring'
import type { App } from '../app'
import { flagsOf } from '../company/flags'
import { employeeAsPerson } from '../company/participants'
import { billingOwnerOf, usesPlatformModel } from '../company/seats'
import { computerOf, workplaceStatusOf } from '../computers/computers'
import { pairId } from '../ids'
import type { EmployeeRecord } from './records'

export const positionOf = ({ db }: App, { companyId, positionCode }: EmployeeRecord) =>
  db.positions.get(pairId(companyId, positionCode ?? ''))

export const lastRunAtOf = ({ db }: App, { id }: EmployeeRecord) =>
  db.runs
    .by('employee', id)
    .reduce<Iso | null>((last, { startedAt }) => (last && last > startedAt ? last : startedAt), null)

export function administrationOf(app: App, employee: EmployeeRecord): EmployeeAdministration {
  const { companyId, blueprint, managedBy, config } = employee
  const computer = computerOf(app, companyId, config.computerId)
  const flagEnabled = flagsOf(app, companyId).kovra_managed_gateway
  // A computer fetches the gateway's token when it reports in.
  const tokenIssued = flagEnabled && computer !== undefined && computer.status !== 'offline'
  return {
    blueprint: blueprint && { code: blueprint.id, version: blueprint.version },
    managedBy,
    configLocked: isConfigLocked(config),
    computer: computer
      ? {
          id: computer.id,
          name: computer.name,
          kind: computer.kind,
          status: computer.status,
          daemonVersion: computer.daemonVersion,
        }
      : null,
    billingOwner: billingOwnerOf(employee),
    managedGateway: usesPlatformModel(employee) ? { flagEnabled, tokenIssued } : null,
  }
}

export const toAdminRow = (app: App, employee: EmployeeRecord): AdminEmployeeRow => ({
  ...administrationOf(app, employee),
  person: employeeAsPerson(app, employee),
  departedAt: employee.departedAt,
  computerStatus: workplaceStatusOf(app, employee.config.computerId),
  department: app.db.departments.get(employee.departmentId)?.name ?? null,
  positionCode: employee.positionCode,
  positionName: positionOf(app, employee)?.name ?? null,
  lastRunAt: lastRunAtOf(app, employee),
})

/** The version of the template that it was made from. */
export const templateOf = ({ db }: App, { blueprint }: EmployeeRecord) =>
  blueprint ? db.blueprints.get(pairId(blueprint.id, String(blueprint.version))) : undefined
