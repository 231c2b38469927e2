import type { ComputerMigration, SelfServeComputers } from '@/core/api/employees/self-serve'
import { canRetryMigrationHere } from '@/core/rules/employees/migration'
import { employeeOf } from '../../company/participants'
import { createOnce } from '../../http/once'
import { conflict, found } from '../../http/refusal'
import { asManager, type Call, recordOf } from '../../http/route'
import { cancelMigration, startMigration, toMigration } from '../migrations'
import type { EmployeeRecord } from '../records'
import {
  computerChoices,
  currentMigrationOf,
  moveBlockOf,
  moveTarget,
  requireComputerChoice,
  runsInProgress,
} from '../self-serve'
import { namedEmployee, workingEmployee } from './named'

function migrate(call: Call, employee: EmployeeRecord, computerId: string): { migration: ComputerMigration } {
  const start = () =>
    startMigration(call, employee, moveTarget(call, employee, computerId), { entry: 'ui', requestedBy: call.user.id })
  return { migration: toMigration(createOnce(call, 'migration', call.db.migrations, start)) }
}

const namedMigration = (call: Call) => recordOf(call, call.db.migrations, 'Migration')

export const moveRoutes = [
  asManager('GET /kovra/self-serve/computers', (call): SelfServeComputers => {
    const { id: companyId } = call.company
    requireComputerChoice(call, companyId)
    const agentId = call.query('agentId')
    if (!agentId) return { computers: computerChoices(call, companyId) }
    const employee = found(employeeOf(call, companyId, agentId), 'Employee')
    const computers = computerChoices(call, companyId, employee)
    const blockedReason = moveBlockOf(call, employee)
    const migration = computers.find(({ current }) => current)?.migration
    return {
      computers,
      agent: { movable: !blockedReason, blockedReason, runsInProgress: runsInProgress(call, employee), migration },
    }
  }),

  asManager('POST /kovra/agents/:id/computer-migrations', (call) =>
    migrate(call, workingEmployee(call), call.body.text('computerId')),
  ),
  asManager('GET /kovra/agents/:id/computer-migrations/current', (call): { migration: ComputerMigration | null } => {
    const migration = currentMigrationOf(call, namedEmployee(call))
    return { migration: migration ? toMigration(migration) : null }
  }),
  asManager('POST /kovra/computer-migrations/:id/cancel', (call) => ({
    migration: toMigration(cancelMigration(call, namedMigration(call))),
  })),
  asManager('POST /kovra/computer-migrations/:id/retry', (call) => {
    const failed = namedMigration(call)
    if (!canRetryMigrationHere(toMigration(failed), 'company'))
      throw conflict('This move cannot be tried again from here')
    return migrate(
      call,
      found(employeeOf(call, call.company.id, failed.employeeId), 'Employee'),
      failed.targetComputerId,
    )
  }),
]
