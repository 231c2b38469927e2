import type { CompanyEgress, EmailSettings } from '@/core/api/employees/employee-policies'
import type { StoredSessionPolicy } from '@/core/api/platform/employees'
import { COMPACTION_PROFILE_KEYS } from '@/core/rules/employees/compaction'
import { isConfigLocked } from '@/core/rules/employees/hiring'
import {
  EMPTY_SESSION_POLICY_FORM,
  normalizeSessionPolicy,
  validateSessionPolicy,
} from '@/core/rules/employees/session-policy'
import { audit } from '../../company/audit'
import { emailSettingsOf } from '../../company/mail-addresses'
import { agentEgressOf, companyEgressOf, setCompanyEgress, setEmployeeEgress } from '../../employees/egress'
import { agentEmailOf, setEmailCode, setEmailPrefix } from '../../employees/email'
import { sessionPolicyOf } from '../../employees/sessions'
import { isStopped, methodsOf, reviseMethod } from '../../employees/work-methods'
import { companyAt } from '../../http/operator'
import { conflict, found, invalid } from '../../http/refusal'
import { asOperator, type PersonCall } from '../../http/route'
import { companyCompactionOf, employeeCompactionOf } from '../compaction'
import { employeeAt, managedEmployeeAt, recordChange, setPolicies, workingEmployeeAt } from '../named'

const COMPANY = '/admin/kovra/companies/:companyId'
const EMPLOYEE = `${COMPANY}/employees/:id`

const profileIn = ({ body }: PersonCall) => body.oneOf('profile', [...COMPACTION_PROFILE_KEYS, null]) ?? undefined

export const policyRoutes = [
  asOperator('PATCH /admin/kovra/employees/:id/learning-mode', (call) => {
    const mode = call.body.oneOf('mode', ['confirm_only', 'disabled', null])
    const employee = setPolicies(call, managedEmployeeAt(call), { learningMode: mode ?? undefined })
    // They keep their history, and the company can restore them once learning is allowed again.
    for (const method of mode === 'disabled' ? methodsOf(call, employee.id) : [])
      if (!isStopped(method)) reviseMethod(call, method, 'disable', method.body, call.user.id)
    recordChange(call, employee, 'employee_learning_mode_changed', { mode })
  }),
  asOperator('PUT /admin/kovra/employees/:id/disabled-tools', (call) => {
    const employee = workingEmployeeAt(call)
    const disabledTools = [...new Set(call.body.texts('disabledTools', 100))]
    call.db.employees.update(employee, { config: { ...employee.config, disabledTools } })
    recordChange(call, employee, 'employee_disabled_tools_changed', { disabledTools })
  }),
  asOperator('PUT /admin/kovra/employees/:id/session-policy', (call): StoredSessionPolicy => {
    const before = managedEmployeeAt(call)
    const form = { ...EMPTY_SESSION_POLICY_FORM, ...call.body.fields }
    if (validateSessionPolicy(form).length > 0) throw invalid('This policy breaks a rule', 'invalid_session_policy')
    const own = normalizeSessionPolicy(form)
    const override = Object.keys(own).length > 0 ? own : null
    const employee = setPolicies(call, before, { sessions: override ?? undefined })
    recordChange(call, employee, 'employee_session_policy_changed', {
      before: before.policies.sessions,
      after: override,
    })
    return { override, effective: sessionPolicyOf(call, employee) }
  }),

  asOperator(`GET ${COMPANY}/sandbox-egress`, (call): CompanyEgress => companyEgressOf(call, companyAt(call))),
  asOperator(`PUT ${COMPANY}/sandbox-egress`, (call) => setCompanyEgress(call, companyAt(call), call.body.fields.mode)),
  asOperator(`GET ${EMPLOYEE}/sandbox-egress`, (call) => agentEgressOf(call, companyAt(call), employeeAt(call))),
  asOperator(`PUT ${EMPLOYEE}/sandbox-egress`, (call) =>
    setEmployeeEgress(call, companyAt(call), workingEmployeeAt(call), call.body.fields.mode),
  ),

  asOperator(`GET ${COMPANY}/compaction-profile`, (call) => companyCompactionOf(call, companyAt(call))),
  asOperator(`PUT ${COMPANY}/compaction-profile`, (call) => {
    const company = companyAt(call)
    if (!company.entitlement) throw conflict('company entitlement required')
    const profile = profileIn(call)
    call.db.companies.update(company, { policies: { ...company.policies, compaction: profile } })
    audit(call, {
      kind: 'company_compaction_profile_updated',
      companyId: company.id,
      objectId: company.id,
      detail: { profile },
    })
  }),
  asOperator(`GET ${EMPLOYEE}/compaction-profile`, (call) =>
    employeeCompactionOf(call, companyAt(call), employeeAt(call)),
  ),
  asOperator(`PUT ${EMPLOYEE}/compaction-profile`, (call) => {
    const profile = profileIn(call)
    recordChange(
      call,
      setPolicies(call, workingEmployeeAt(call), { compaction: profile }),
      'employee_compaction_profile_updated',
      { profile },
    )
  }),

  asOperator(`GET ${COMPANY}/email-settings`, (call): EmailSettings => emailSettingsOf(companyAt(call))),
  asOperator(`PUT ${COMPANY}/email-settings`, (call): EmailSettings => {
    const company = setEmailCode(call, companyAt(call), call.body.rawText('companyCode'))
    const settings = emailSettingsOf(company)
    audit(call, {
      kind: 'company_email_code_changed',
      companyId: company.id,
      objectId: company.id,
      detail: { companyCode: settings.companyCode },
    })
    return settings
  }),
  asOperator(`GET ${EMPLOYEE}/email`, (call) => agentEmailOf(call, companyAt(call), employeeAt(call))),
  asOperator(`PUT ${EMPLOYEE}/email`, (call) => {
    setEmailPrefix(call, workingEmployeeAt(call), call.body.rawText('prefix'))
    const address = agentEmailOf(call, companyAt(call), employeeAt(call))
    recordChange(call, employeeAt(call), 'employee_config_changed', { email: address.email })
    return address
  }),

  asOperator(`GET ${EMPLOYEE}/live-voice`, (call) => {
    const { voiceId, config } = employeeAt(call)
    return { voiceId, configLocked: isConfigLocked(config) }
  }),
  asOperator(`PUT ${EMPLOYEE}/live-voice`, (call) => {
    const voiceId = call.body.optionalText('voiceId')
    if (voiceId) found(call.db.voices.get(voiceId), 'Voice')
    recordChange(call, call.db.employees.update(managedEmployeeAt(call), { voiceId }), 'employee_config_changed', {
      voiceId,
    })
  }),
]
