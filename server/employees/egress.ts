import type { AgentEgress, CompanyEgress, EmployeeEgress } from '@/core/api/employees/employee-policies'
import { EGRESS_MODES, egressModeOrDefault } from '@/core/rules/employees/egress'
import { isOneOf } from '@/core/rules/values'
import type { App } from '../app'
import { audit } from '../company/audit'
import { flagsOf } from '../company/flags'
import { employeesOf } from '../company/participants'
import type { CompanyRecord } from '../company/records'
import { usesPlatformModel } from '../company/seats'
import { conflict, invalid } from '../http/refusal'
import type { EmployeeRecord } from './records'

const egressGateOf = (app: App, company: CompanyRecord) => ({
  enabled: flagsOf(app, company.id).kovra_sandbox_egress_gate,
  companyDefault: company.policies.egress ?? null,
})

/** The stricter of the employee's own mode and the company's. */
function egressOf(app: App, company: CompanyRecord, employee: EmployeeRecord): EmployeeEgress {
  const { enabled, companyDefault } = egressGateOf(app, company)
  const own = employee.policies.egress ?? null
  const effective = egressModeOrDefault(enabled ? (own ?? companyDefault) : null)
  const platformModel = usesPlatformModel(employee)
  const refusal =
    company.language === 'en'
      ? 'Its model runs on the company’s own account, which this mode cannot reach.'
      : '它用的是企业自己的模型账号，此模式下连不上。'
  return {
    employee: own,
    effective,
    source: own ? 'employee' : companyDefault ? 'company' : 'default',
    platformModel,
    refusal: effective === 'kovra_only' && !platformModel ? `kovra-egress: ${refusal}` : undefined,
  }
}

export const agentEgressOf = (app: App, company: CompanyRecord, employee: EmployeeRecord): AgentEgress => ({
  ...egressGateOf(app, company),
  ...egressOf(app, company, employee),
})

export const companyEgressOf = (app: App, company: CompanyRecord): CompanyEgress => ({
  ...egressGateOf(app, company),
  employees: employeesOf(app, company.id).map((employee) => ({
    agentId: employee.id,
    name: employee.name,
    ...egressOf(app, company, employee),
  })),
})

function requireGate(app: App, company: CompanyRecord): void {
  if (!egressGateOf(app, company).enabled) throw conflict('Egress control is switched off', 'sandbox_egress_gate_off')
}

export function setCompanyEgress(app: App, company: CompanyRecord, mode: unknown): void {
  requireGate(app, company)
  if (!isOneOf(EGRESS_MODES, mode)) throw invalid('There is no such mode', 'invalid_mode')
  app.db.companies.update(company, { policies: { ...company.policies, egress: mode } })
  audit(app, {
    kind: 'sandbox_egress_changed',
    companyId: company.id,
    forCompany: true,
    detail: { from: company.policies.egress, to: mode },
  })
}

/** `null` follows the company. */
export function setEmployeeEgress(app: App, company: CompanyRecord, employee: EmployeeRecord, mode: unknown): void {
  requireGate(app, company)
  if (mode === 'open_public')
    throw conflict('An employee can only be stricter than its company', 'egress_cannot_loosen')
  if (mode !== null && mode !== 'kovra_only') throw invalid('There is no such mode', 'invalid_mode')
  const { id, companyId, policies } = employee
  if (mode && !policies.egress && !usesPlatformModel(employee))
    throw conflict('Only for employees on the platform’s model', 'egress_byok_unsupported')
  app.db.employees.update(employee, { policies: { ...policies, egress: mode ?? undefined } })
  audit(app, {
    kind: 'sandbox_egress_changed',
    companyId,
    objectId: id,
    forCompany: true,
    detail: { agentId: id, from: policies.egress, to: mode },
  })
}
