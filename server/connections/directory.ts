import type { AccountTests, ConnectionDirectoryRow } from '@/core/api/platform/connections'
import type { App } from '../app'
import { accountOf, statusOf } from './connections'
import type { ConnectionRecord } from './records'
import { boundTo } from './views'

type Row = Omit<ConnectionDirectoryRow, 'companyName'>

function accountTestsOf(app: App, connection: ConnectionRecord): AccountTests {
  const accounts = boundTo(app, connection).flatMap((agentId) => (agentId ? accountOf(connection, agentId) : []))
  const tested = (ok: boolean) => accounts.filter(({ lastProbeResult }) => lastProbeResult?.ok === ok).length
  const missing = accounts.filter(({ credential }) => !credential).length
  const pending = accounts.length - tested(true) - tested(false)
  return { passed: tested(true), failed: tested(false), pending, missing, untested: pending - missing }
}

export function toConnectionRow(app: App, connection: ConnectionRecord): Row {
  const { id, name, type, execution, companyId, credentialMode, shared, bindings } = connection
  return {
    id,
    name,
    type,
    execution,
    companyId,
    status: statusOf(connection),
    accountTests: credentialMode === 'per_agent' ? accountTestsOf(app, connection) : undefined,
    lastProbeOk: shared.lastProbeResult?.ok,
    lastProbeAt: shared.lastProbeAt,
    bindings: bindings.length,
  }
}

export function connectionNeedsAttention({ status, accountTests, lastProbeOk, bindings }: Row): boolean {
  if (status !== 'ready') return status !== 'disabled'
  return accountTests ? accountTests.failed + accountTests.pending > 0 : bindings > 0 && !lastProbeOk
}
