import { hasStandaloneTest } from '@/core/rules/inbox/credential-handoffs'
import type { App } from '../app'
import { requireFlag } from '../company/flags'
import { employeeOf } from '../company/participants'
import { computerOf } from '../computers/computers'
import { conflict } from '../http/refusal'
import { accountOf, probed, setAccount } from './connections'
import type { ConnectionRecord } from './records'

function requireComputerToTestFrom(app: App, { companyId, bindings }: ConnectionRecord, agentId: string | null): void {
  requireFlag(app, companyId, 'kovra_connector_computer', 'computer_execution_disabled')
  const computers = (agentId ? [{ agentId }] : bindings).flatMap(
    (bound) => computerOf(app, companyId, employeeOf(app, companyId, bound.agentId)?.config.computerId) ?? [],
  )
  if (computers.length === 0) throw conflict('There is no computer to test from', 'no_computer')
  if (computers.every(({ status }) => status === 'offline'))
    throw conflict('The computer is offline', 'computer_unavailable')
}

/** Tests the shared credential, or an employee's own, and keeps the result. */
export function probeConnection(app: App, connection: ConnectionRecord, agentId: string | null): ConnectionRecord {
  const account = accountOf(connection, agentId)
  if (connection.disabled) throw conflict('The connection is switched off', 'connection_disabled')
  if (!hasStandaloneTest(connection)) throw conflict('This system cannot be tested', 'probe_unsupported')
  if (!account.credential) throw conflict('Enter a credential first', 'no_credential')
  if (connection.execution === 'computer') requireComputerToTestFrom(app, connection, agentId)
  return setAccount(app, connection, agentId, probed(account))
}
