// Operators set connections up; the company enters, tests and revokes their credentials.
import type { CompanyConnection } from '@/core/api/inbox/connections'
import { audit } from '../company/audit'
import { requireFlag } from '../company/flags'
import { conflict, found } from '../http/refusal'
import { asManager, type Call, recordOf } from '../http/route'
import { dropAccount, EMPTY_ACCOUNT, handOverShared, readCredential, setAccount } from './connections'
import { withdrawHandoffs } from './credential-handoffs'
import { probeConnection } from './probe'
import type { ConnectionRecord } from './records'
import { boundTo, toConnection } from './views'

function connectionAt(call: Call): ConnectionRecord {
  const connection = recordOf(call, call.db.connections, 'Connection')
  if (connection.managed) throw conflict('The platform keeps this connection’s credential')
  return connection
}

/** The employee whose own account is meant, or none for the shared one, if the connection works that way. */
function holderOf(call: Call, connection: ConnectionRecord, agentId: string | null): string | null {
  if ((connection.credentialMode === 'per_agent') !== Boolean(agentId))
    throw conflict('The connection keeps its accounts another way')
  return agentId ? found(boundTo(call, connection).includes(agentId) && agentId, 'Bound employee') : null
}

const note = (call: Call, kind: string, { id, companyId, name }: ConnectionRecord, agentId: string | null) =>
  void audit(call, { kind, companyId, objectId: id, detail: { connectionId: id, name, agentId }, forCompany: true })

function enter(call: Call): void {
  const connection = connectionAt(call)
  const agentId = holderOf(call, connection, call.param('agentId'))
  setAccount(call, connection, agentId, readCredential(call, connection, call.body))
  withdrawHandoffs(call, connection, agentId)
  note(call, 'connection_credential_set', connection, agentId)
}

function revoke(call: Call): void {
  const connection = connectionAt(call)
  const agentId = call.param('agentId') || null
  if (agentId) dropAccount(call, connection, agentId)
  else setAccount(call, connection, null, EMPTY_ACCOUNT)
  note(call, 'connection_credential_revoked', connection, agentId)
}

function probe(call: Call): { connection: CompanyConnection } {
  const connection = connectionAt(call)
  return {
    connection: toConnection(
      call,
      probeConnection(call, connection, holderOf(call, connection, call.param('agentId'))),
    ),
  }
}

const PLACES = ['/kovra/connections/:id', '/kovra/connections/:id/accounts/:agentId'] as const

export const credentialRoutes = [
  asManager('GET /kovra/connections', (call): { connections: CompanyConnection[] } => {
    requireFlag(call, call.company.id, 'kovra_connectors')
    return { connections: call.db.connections.by('company', call.company.id).map((each) => toConnection(call, each)) }
  }),

  ...PLACES.flatMap((place) => [
    asManager(`PUT ${place}/credential`, enter),
    asManager(`DELETE ${place}/credential`, revoke),
    asManager(`POST ${place}/probe`, probe),
  ]),

  asManager('POST /kovra/connections/:id/credential/hand-over', (call) => {
    const connection = connectionAt(call)
    const agentId = holderOf(call, connection, call.body.text('agentId'))
    handOverShared(call, connection, agentId)
    withdrawHandoffs(call, connection, agentId)
    note(call, 'connection_credential_handed_over', connection, agentId)
  }),
]
