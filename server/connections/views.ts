import type { CompanyConnection } from '@/core/api/inbox/connections'
import type { App } from '../app'
import { employeeOf, nameOf } from '../company/participants'
import { accountStatusOf, statusOf } from './connections'
import type { Account, ConnectionRecord } from './records'

/** Without `accepted`, which only a test may tell. */
const toAccount = ({ credential, lastProbeAt, lastProbeResult }: Account) => ({
  credential: credential && { kind: credential.kind, setAt: credential.setAt },
  lastProbeAt,
  lastProbeResult,
})

/** Each once, however many bindings name it, and none who has left. `null` is the whole company. */
export const boundTo = (app: App, { companyId, bindings }: ConnectionRecord) =>
  [...new Set(bindings.map(({ agentId }) => agentId))].filter((id) => id === null || employeeOf(app, companyId, id))

export function toConnection(app: App, connection: ConnectionRecord): CompanyConnection {
  const { id, name, type, definition, managed, credentialMode, execution, credentialKinds, config } = connection
  return {
    id,
    name,
    type,
    managed,
    credentialMode,
    execution,
    credentialKinds,
    ...toAccount(connection.shared),
    definition: definition && { name: definition.name, authScheme: definition.authScheme },
    status: statusOf(connection),
    config: { host: config.host, baseUrl: config.baseUrl },
    bindings: boundTo(app, connection).map((agentId) => ({ agentId, agentName: nameOf(app, agentId ?? '') ?? null })),
    accounts: Object.entries(connection.accounts).map(([agentId, account]) => ({
      agentId,
      status: accountStatusOf(account),
      ...toAccount(account),
    })),
  }
}
