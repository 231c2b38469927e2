import type { ConnectorTypeSpec } from '@/core/api/platform/connections'
import { matchingSlots, mayBindDirectly, offeredTools } from '@/core/rules/platform/connections'
import { audit } from '../company/audit'
import { flagsOf } from '../company/flags'
import { requireWorking } from '../company/participants'
import { withdrawHandoffs } from '../connections/credential-handoffs'
import type { Binding, ConnectionRecord } from '../connections/records'
import { Body } from '../http/body'
import { createOnce } from '../http/once'
import { companyAt } from '../http/operator'
import { conflict, found, invalid } from '../http/refusal'
import { asOperator, type PersonCall } from '../http/route'
import { newId } from '../ids'
import { now } from '../time'
import { specOf } from './catalogue'
import { connectionAt, defaultAliasOf, recordChange, toBindable } from './views'

type Grant = Omit<Binding, 'id' | 'agentId'>

const scopeIn = ({ body }: PersonCall) => body.object('scope') ?? new Body({})

function entriesIn(body: Body, name: string, fits: (entry: string) => boolean = Boolean): string[] {
  const entries = [...new Set(body.texts(name, 200))]
  if (entries.length === 0 || !entries.every(fits)) throw invalid(`${name} is empty, or has an entry that doesn’t fit`)
  return entries
}

function employeeIn({ db }: PersonCall, companyId: string, id: string) {
  const employee = db.employees.get(id)
  return found(employee?.companyId === companyId && employee, 'Employee')
}

/** Through a slot of its template where there is one, else directly. Either way the name is the employee's only once. */
function grantTo(call: PersonCall, agentId: string, connection: ConnectionRecord, spec: ConnectorTypeSpec): Grant {
  const { companyId, type } = connection
  const record = requireWorking(employeeIn(call, companyId, agentId))
  const employee = toBindable(call, record)
  const slots = employee ? matchingSlots(employee, connection).map(({ alias }) => alias) : []
  const direct = slots.length === 0
  if (direct && !(employee && mayBindDirectly(employee, connection, flagsOf(call, companyId).kovra_direct_connectors)))
    throw conflict('Its template has no place for this connection', 'not_declared_by_template')

  const scope = scopeIn(call)
  const alias = direct
    ? (scope.optionalText('alias', 64) ?? defaultAliasOf(connection))
    : (call.body.optionalText('slot') ?? (slots.length === 1 ? slots[0] : undefined))
  if (!alias || !(direct || slots.includes(alias))) throw invalid('Choose one of its slots', 'slot_required')
  const others = call.db.connections.by('company', companyId).flatMap(({ bindings }) => bindings)
  if (others.some((other) => other.agentId === agentId && (other.slot ?? other.scope.alias) === alias))
    throw conflict('Another connection stands there', 'slot_taken')

  const offered = offeredTools(spec, direct).map(({ id }) => id)
  const tools = entriesIn(call.body, 'tools', (id) => offered.includes(id))
  const repos = type === 'http' ? undefined : entriesIn(scope, 'repos', (repo) => /^[\w.-]+\/[\w.-]+$/.test(repo))
  return direct ? { tools, scope: { mode: 'direct', alias, repos } } : { tools, slot: alias, scope: { repos } }
}

function bind(call: PersonCall): Binding {
  const connection = connectionAt(call)
  const agentId = call.body.optionalText('agentId')
  const spec = found(specOf(call, connection), 'Definition')
  if (connection.disabled) throw conflict('The connection is switched off', 'connection_disabled')
  if (agentId && spec.binding === 'company') throw invalid('It serves the whole company', 'company_binding_only')
  if (!agentId && spec.binding === 'employee') throw invalid('It serves single employees', 'employee_binding_only')
  if (connection.bindings.some((each) => each.agentId === agentId)) throw conflict('It is bound', 'binding_exists')

  const grant = agentId
    ? grantTo(call, agentId, connection, spec)
    : { tools: [], scope: { kbIds: entriesIn(scopeIn(call), 'kbIds') } }
  const binding = { id: newId('binding-'), agentId, ...grant }
  call.db.connections.update(connection, { bindings: [...connection.bindings, binding] })
  recordChange(call, 'connector_binding_created', connection, { bindingId: binding.id, agentId })
  return binding
}

function revoke(call: PersonCall): void {
  const isMeant = ({ id }: Binding) => id === call.param('id')
  const connection = found(
    call.db.connections.all().find(({ bindings }) => bindings.some(isMeant)),
    'Binding',
  )
  if (connection.managed) throw conflict('The platform keeps this connection')
  const agentId = connection.bindings.find(isMeant)?.agentId
  call.db.connections.update(connection, { bindings: connection.bindings.filter((each) => !isMeant(each)) })
  if (agentId) withdrawHandoffs(call, connection, agentId)
  recordChange(call, 'connector_binding_revoked', connection, { bindingId: call.param('id'), agentId })
}

export const bindingRoutes = [
  asOperator('POST /admin/kovra/connections/:id/bindings', (call) => {
    const bindings = { get: (id: string) => connectionAt(call).bindings.find((each) => each.id === id) }
    createOnce(call, 'Binding', bindings, () => bind(call))
  }),
  asOperator('POST /admin/kovra/connection-bindings/:id/revoke', revoke),
  asOperator('POST /admin/kovra/companies/:companyId/employees/:id/connector-tokens/revoke', (call) => {
    const { id, companyId, tokens } = employeeIn(call, companyAt(call).id, call.param('id'))
    call.db.employees.update({ id }, { tokens: { ...tokens, connector: { revokedAt: now() } } })
    audit(call, { kind: 'connector_tokens_revoked', companyId, objectId: id, detail: { agentId: id } })
  }),
]
