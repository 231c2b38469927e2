import type { App } from '../app'
import { conflict, invalid } from '../http/refusal'
import type { EmployeeRecord } from './records'

const RESERVED_PREFIXES = ['abuse', 'admin', 'kovra', 'no-reply', 'noreply', 'postmaster', 'root', 'security']

export function setEmailPrefix(app: App, employee: EmployeeRecord, prefix: string): void {
  if (!/^[a-z0-9](?:[a-z0-9-]{0,30}[a-z0-9])?$/.test(prefix))
    throw invalid('This prefix cannot be used', 'invalid_prefix')
  if (RESERVED_PREFIXES.includes(prefix)) throw invalid('This prefix is reserved', 'reserved_prefix')
  // One that has left keeps its address, since it may be brought back.
  const taken = app.db.employees
    .by('company', employee.companyId)
    .some(({ id, policies }) => id !== employee.id && policies.emailPrefix === prefix)
  if (taken) throw conflict('This address is in use', 'email_taken')
  app.db.employees.update(employee, { policies: { ...employee.policies, emailPrefix: prefix } })
  app.hub.emit(employee, { type: 'participants.roster_changed' })
}
