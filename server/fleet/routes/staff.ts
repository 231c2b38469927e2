import type { ComputerMigration } from '@/core/api/employees/self-serve'
import type { ComputerChange, DeliveryOrder } from '@/core/api/platform/employees'
import type { PlatformEmployee } from '@/core/api/platform/fleet'
import { MANAGED_PROFILE } from '@/core/rules/employees/engines'
import { canRetryMigrationHere } from '@/core/rules/employees/migration'
import { fieldsOf, stringOrNull } from '@/core/rules/values'
import { requireWorking } from '../../company/participants'
import { templateOf } from '../../employees/administration'
import { cancelMigration, startMigration, toMigration } from '../../employees/migrations'
import type { EmployeeRecord } from '../../employees/records'
import { offboard } from '../../employees/staffing'
import type { Body } from '../../http/body'
import { createOnce } from '../../http/once'
import { companyAt, limitIn } from '../../http/operator'
import { conflict, found } from '../../http/refusal'
import { asOperator, type PersonCall } from '../../http/route'
import { pairId } from '../../ids'
import { now } from '../../time'
import { deliverEmployee, fittingComputer } from '../delivery'
import { employeeAt, managedEmployeeAt, recordChange, requireDelivered, workingEmployeeAt } from '../named'
import { configureEmployee } from '../runtime-config'
import { paramsIn } from '../template-content'
import { toPlatformEmployee } from '../views'

const orderIn = (body: Body): DeliveryOrder => ({
  blueprintId: body.text('blueprintId'),
  version: body.number('version', 1, Number.MAX_SAFE_INTEGER),
  name: body.text('name', 200),
  computerId: body.text('computerId'),
  providerProfile: body.oneOf('providerProfile', [MANAGED_PROFILE, null]),
  runtime: body.oneOf('runtime', ['local_byoa', 'hosted_byoa']),
  params: paramsIn(body),
  role: body.optionalText('role', 200) ?? undefined,
  jobDescription: body.optionalText('jobDescription', 4000) ?? undefined,
})

function migrate(call: PersonCall, employee: EmployeeRecord, computerId: string): { migration: ComputerMigration } {
  const { id, companyId, config } = requireDelivered(requireWorking(employee))
  const migration = createOnce(call, pairId('migration', id), call.db.migrations, () => {
    if (computerId === config.computerId) throw conflict('员工已经在这台电脑上了。', 'self_serve_computer_unchanged')
    const wanted = { computerId, providerProfile: config.providerProfile ?? null }
    const target = fittingComputer(call, companyId, templateOf(call, employee), wanted)
    recordChange(call, employee, 'computer_migration_requested', {
      fromComputerId: config.computerId,
      toComputerId: computerId,
      source: 'platform',
    })
    return startMigration(call, employee, target, { entry: 'platform', requestedBy: call.user.id })
  })
  return { migration: toMigration(migration) }
}

const migrationAt = (call: PersonCall) => found(call.db.migrations.get(call.param('id')), 'Migration')

function lastComputerChange(call: PersonCall): { change: ComputerChange | null } {
  const { db } = call
  const { id, companyId } = employeeAt(call)
  const entry = db.audit
    .by('company', companyId)
    .findLast(({ kind, objectId }) => kind === 'self_serve_computer_changed' && objectId === id)
  if (!entry) return { change: null }
  const text = (name: string) => stringOrNull(fieldsOf(entry.detail)[name])
  return {
    change: {
      at: entry.at,
      source: text('source'),
      fromComputerId: text('fromComputerId'),
      fromComputerName: db.computers.get(text('fromComputerId'))?.name,
      toComputerId: text('toComputerId'),
      toComputerName: db.computers.get(text('toComputerId'))?.name,
      userName: db.users.get(entry.actorId)?.name,
      approvedByName: db.users.get(text('approvedBy'))?.name,
    },
  }
}

export const staffRoutes = [
  asOperator('POST /admin/kovra/companies/:companyId/employees', (call): PlatformEmployee & { replayed: boolean } => {
    const company = companyAt(call)
    let replayed = true
    const employee = createOnce(call, pairId('employee', company.id), call.db.employees, () => {
      replayed = false
      return deliverEmployee(call, company, orderIn(call.body))
    })
    return { ...toPlatformEmployee(call, employee), replayed }
  }),
  asOperator('PATCH /admin/kovra/employees/:id', (call) => configureEmployee(call, managedEmployeeAt(call), call.body)),
  asOperator('POST /admin/kovra/employees/:id/depart', (call) => offboard(call, requireDelivered(employeeAt(call)))),

  // Scripts carry nothing from one answer to the next, so there is no context to drop.
  asOperator('POST /admin/kovra/employees/:id/new-session', (call) =>
    recordChange(call, workingEmployeeAt(call), 'employee_session_reset'),
  ),
  asOperator('POST /admin/kovra/agents/:id/gateway-tokens/revoke', (call) => {
    const employee = employeeAt(call)
    call.db.employees.update(employee, { tokens: { ...employee.tokens, gateway: { revokedAt: now() } } })
    recordChange(call, employee, 'gateway_token_revoked')
  }),

  asOperator('GET /admin/kovra/employees/:id/computer-change', lastComputerChange),
  asOperator('POST /admin/kovra/employees/:id/computer-migrations', (call) =>
    migrate(call, employeeAt(call), call.body.text('computerId')),
  ),
  asOperator('GET /admin/kovra/employees/:id/computer-migrations', (call): { migrations: ComputerMigration[] } => ({
    migrations: call.db.migrations
      .by('employee', employeeAt(call).id)
      .toReversed()
      .slice(0, limitIn(call, 1))
      .map(toMigration),
  })),
  asOperator('POST /admin/kovra/computer-migrations/:id/cancel', (call) => ({
    migration: toMigration(cancelMigration(call, migrationAt(call))),
  })),
  asOperator('POST /admin/kovra/computer-migrations/:id/retry', (call) => {
    const failed = migrationAt(call)
    if (!canRetryMigrationHere(toMigration(failed), 'platform')) throw conflict('这次迁移不能从平台重试。')
    return migrate(call, found(call.db.employees.get(failed.employeeId), 'Employee'), failed.targetComputerId)
  }),
]
