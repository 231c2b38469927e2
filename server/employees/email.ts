import type { AgentEmail } from '@/core/api/employees/employee-policies'
import type { App } from '../app'
import { emailSettingsOf, employeeEmailOf } from '../company/mail-addresses'
import type { CompanyRecord } from '../company/records'
import { conflict, invalid } from '../http/refusal'
import { everyoneIn } from '../realtime/hub'
import type { EmployeeRecord } from './records'

const ADDRESS_PART = /^[a-z0-9](?:[a-z0-9-]{0,30}[a-z0-9])?$/
const RESERVED_PREFIXES = ['abuse', 'admin', 'kovra', 'no-reply', 'noreply', 'postmaster', 'root', 'security']

export function setEmailPrefix(app: App, employee: EmployeeRecord, prefix: string): void {
  if (!ADDRESS_PART.test(prefix)) throw invalid('This prefix cannot be used', 'invalid_prefix')
  if (RESERVED_PREFIXES.includes(prefix)) throw invalid('This prefix is reserved', 'reserved_prefix')
  // One that has left keeps its address, since it may be brought back.
  const taken = app.db.employees
    .by('company', employee.companyId)
    .some(({ id, policies }) => id !== employee.id && policies.emailPrefix === prefix)
  if (taken) throw conflict('This address is in use', 'email_taken')
  app.db.employees.update(employee, { policies: { ...employee.policies, emailPrefix: prefix, emailCode: undefined } })
  app.hub.emit(everyoneIn(employee), { type: 'participants.roster_changed' })
}

export const agentEmailOf = (app: App, company: CompanyRecord, employee: EmployeeRecord): AgentEmail => ({
  ...emailSettingsOf(company),
  email: employeeEmailOf(app, employee),
  prefix: employee.policies.emailPrefix ?? '',
})

/** Addresses that exist keep the old code, which therefore stays taken. */
export function setEmailCode({ db }: App, company: CompanyRecord, code: string): CompanyRecord {
  if (!ADDRESS_PART.test(code)) throw invalid('This code cannot be used', 'invalid_company_code')
  const taken =
    db.companies.all().some((other) => other.id !== company.id && emailSettingsOf(other).companyCode === code) ||
    db.employees.all().some(({ companyId, policies }) => companyId !== company.id && policies.emailCode === code)
  if (taken) throw conflict('This code is in use', 'company_code_taken')
  const emailCode = emailSettingsOf(company).companyCode
  for (const { id, policies } of db.employees.by('company', company.id))
    if (policies.emailPrefix && !policies.emailCode)
      db.employees.update({ id }, { policies: { ...policies, emailCode } })
  return db.companies.update(company, { policies: { ...company.policies, emailCode: code } })
}
