import type { BindableEmployee, EnterpriseConnection } from '@/core/api/platform/connections'
import type { App } from '../app'
import { audit } from '../company/audit'
import { nameOf } from '../company/participants'
import type { ConnectionRecord } from '../connections/records'
import { toConnection } from '../connections/views'
import { templateOf } from '../employees/administration'
import type { EmployeeRecord } from '../employees/records'
import { found } from '../http/refusal'
import type { OpenCall } from '../http/route'

export const connectionAt = (call: OpenCall) => found(call.db.connections.get(call.param('id')), 'Connection')

export const recordChange = (app: App, kind: string, { id, companyId, name }: ConnectionRecord, more?: object) =>
  void audit(app, { kind, companyId, objectId: id, detail: { connectionId: id, name, ...more } })

export const defaultAliasOf = ({ definition, type }: ConnectionRecord) => definition?.id ?? type

export function toEnterpriseConnection(app: App, connection: ConnectionRecord): EnterpriseConnection {
  const { companyId, definition, config, bindings } = connection
  return {
    ...toConnection(app, connection),
    companyId,
    definition,
    config,
    defaultAlias: defaultAliasOf(connection),
    bindings: bindings.map(({ slot, ...binding }) => ({
      ...binding,
      agentName: nameOf(app, binding.agentId ?? '') ?? null,
    })),
  }
}

/** Only a template can declare what an employee may be bound to. */
export function toBindable(app: App, employee: EmployeeRecord): BindableEmployee | undefined {
  const template = templateOf(app, employee)
  if (!template) return undefined
  return {
    id: employee.id,
    name: employee.name,
    blueprintId: template.blueprintId,
    blueprintVersion: template.version,
    slots: template.connections ?? [],
    allowDirectConnections: template.runtimeProfile?.generalBase === true,
  }
}
