// Operators make and change connections. Credentials never pass here: the company enters them.
import type { CompanyConnections } from '@/core/api/platform/connections'
import { connectionAddress, withoutTrailingSlash } from '@/core/rules/platform/connections'
import type { App } from '../app'
import { requireFlag } from '../company/flags'
import { employeesOf } from '../company/participants'
import { checkAddress } from '../connections/addresses'
import { createConnection, EMPTY_ACCOUNT, handOverShared } from '../connections/connections'
import { withdrawHandoffs } from '../connections/credential-handoffs'
import { probeConnection } from '../connections/probe'
import type { ConnectionRecord } from '../connections/records'
import { boundTo } from '../connections/views'
import { Body } from '../http/body'
import { createOnce } from '../http/once'
import { companyAt } from '../http/operator'
import { conflict, found, invalid } from '../http/refusal'
import { asOperator, type PersonCall } from '../http/route'
import { CONNECTOR_TYPES, definitionOf, isOffered, specOf, toDefinition } from './catalogue'
import { connectionAt, recordChange, toBindable, toEnterpriseConnection } from './views'

const NAME_MAX = 100

function chosenDefinition(app: App, wanted: Body | null): Pick<ConnectionRecord, 'definition' | 'credentialKinds'> {
  const record = wanted && definitionOf(app, { id: wanted.text('id'), version: wanted.text('version') })
  if (!record || !isOffered(record)) throw invalid('没有这个已发布的连接器定义版本。', 'definition_not_found')
  const { id, version, name, authScheme, credentialKinds } = toDefinition(record)
  return { definition: { id, version, name, authScheme }, credentialKinds }
}

/** The connection as the request would have it. Nothing is stored. */
function edited(call: PersonCall, before: ConnectionRecord): ConnectionRecord {
  const { body } = call
  const changed = {
    ...before,
    ...(before.type === 'http' && body.has('definition') && chosenDefinition(call, body.object('definition'))),
    ...(body.has('execution') && { execution: body.oneOf('execution', ['server', 'computer']) }),
    ...(body.has('credentialMode') && { credentialMode: body.oneOf('credentialMode', ['shared', 'per_agent']) }),
    name: body.text('name', NAME_MAX),
  }
  const spec = specOf(call, changed)
  if (!spec) throw invalid('没有这个已发布的连接器定义版本。', 'definition_not_found')
  const moved = changed.execution !== before.execution
  if (moved && changed.execution === 'computer') {
    if (changed.type !== 'http') throw conflict('It runs only on the server', 'execution_unavailable')
    requireFlag(call, before.companyId, 'kovra_connector_computer', 'computer_execution_disabled')
  }

  const values = body.object('config') ?? new Body({})
  const config = Object.fromEntries(
    spec.config.flatMap(({ key, required, kind }) => {
      const value = required ? values.text(key) : values.optionalText(key)
      return value ? [[key, kind === 'url' ? withoutTrailingSlash(value) : value]] : []
    }),
  )
  const address = connectionAddress({ config })
  const inspected = changed.definition && definitionOf(call, changed.definition)?.remote?.endpointUrl
  if ((moved || address !== connectionAddress(before)) && address !== inspected) checkAddress(call, changed, address)
  return { ...changed, config }
}

function create(call: PersonCall): ConnectionRecord {
  const spec = CONNECTOR_TYPES.find(({ type }) => type === call.body.fields.type)
  if (!spec?.available) throw invalid('No such connection can be made', 'type_unavailable')
  const blank = createConnection(call, {
    companyId: companyAt(call).id,
    type: spec.type as ConnectionRecord['type'],
    credentialKinds: spec.credentialKinds,
    name: '',
    config: {},
  })
  const connection = call.db.connections.put(edited(call, blank))
  recordChange(call, 'connector_connection_created', connection)
  return connection
}

/** A credential was entered for one address, one way of signing in, and for the server's eyes. */
const voidsCredentials = (before: ConnectionRecord, after: ConnectionRecord) =>
  connectionAddress(before) !== connectionAddress(after) ||
  (before.execution === 'server' && after.execution === 'computer') ||
  before.definition?.authScheme !== after.definition?.authScheme ||
  before.credentialKinds.some((kind) => !after.credentialKinds.includes(kind))

function update(call: PersonCall): void {
  const before = connectionAt(call)
  if (before.managed) throw conflict('The platform keeps this connection')
  const after = edited(call, before)
  if ((call.body.fields.type ?? before.type) !== before.type || after.definition?.id !== before.definition?.id)
    throw conflict('A connection stays with its system', 'type_immutable')
  if (after.definition?.version !== before.definition?.version) {
    const kept = specOf(call, after)?.tools.map(({ id }) => id)
    const lost = new Set(before.bindings.flatMap(({ tools }) => tools).filter((id) => !kept?.includes(id)))
    if (lost.size > 0)
      throw conflict(
        `这个版本没有现有绑定用到的工具：${[...lost].join('、')}。先撤销那些绑定。`,
        'bindings_incompatible',
      )
  }

  const credentialsRevoked = voidsCredentials(before, after)
  const stored = call.db.connections.put(credentialsRevoked ? { ...after, shared: EMPTY_ACCOUNT, accounts: {} } : after)
  if (credentialsRevoked || after.credentialMode !== before.credentialMode) withdrawHandoffs(call, stored)
  recordChange(call, 'connector_connection_updated', stored, { credentialsRevoked })

  const agentId = call.body.optionalText('handOverTo')
  if (!agentId) return
  found(stored.credentialMode === 'per_agent' && boundTo(call, stored).includes(agentId), 'Bound employee')
  handOverShared(call, stored, agentId)
  withdrawHandoffs(call, stored, agentId)
  recordChange(call, 'connector_credential_handed_over', stored, { agentId })
}

function setDisabled(call: PersonCall, disabled: boolean): void {
  const connection = connectionAt(call)
  if (connection.disabled === disabled) return
  call.db.connections.update(connection, { disabled })
  if (disabled) withdrawHandoffs(call, connection)
  recordChange(call, disabled ? 'connector_connection_disabled' : 'connector_connection_enabled', connection)
}

const probe = (call: PersonCall) => void probeConnection(call, connectionAt(call), call.param('agentId') || null)

export const setupRoutes = [
  asOperator('GET /admin/kovra/connector-types', () => ({ types: CONNECTOR_TYPES })),
  asOperator('GET /admin/kovra/connector-definitions', ({ db }) => ({
    definitions: db.connectorDefinitions.all().filter(isOffered).map(toDefinition),
  })),
  asOperator('GET /admin/kovra/companies/:companyId/connections', (call): CompanyConnections => {
    const { id } = companyAt(call)
    return {
      connections: call.db.connections.by('company', id).map((each) => toEnterpriseConnection(call, each)),
      employees: employeesOf(call, id).flatMap((employee) => toBindable(call, employee) ?? []),
    }
  }),
  asOperator('POST /admin/kovra/companies/:companyId/connections', (call) => {
    createOnce(call, 'Connection', call.db.connections, () => create(call))
  }),
  asOperator('PATCH /admin/kovra/connections/:id', update),
  asOperator('POST /admin/kovra/connections/:id/enable', (call) => setDisabled(call, false)),
  asOperator('POST /admin/kovra/connections/:id/disable', (call) => setDisabled(call, true)),
  asOperator('POST /admin/kovra/connections/:id/probe', probe),
  asOperator('POST /admin/kovra/connections/:id/accounts/:agentId/probe', probe),
]
