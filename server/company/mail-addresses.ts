import type { EmailSettings } from '@/core/api/employees/employee-policies'
import type { App } from '../app'
import type { EmployeeRecord } from '../employees/records'
import type { CompanyRecord } from './records'

const MAIL_DOMAIN = 'kovra.example'

export const emailSettingsOf = ({ policies, slug }: CompanyRecord): EmailSettings => ({
  enabled: true,
  domain: MAIL_DOMAIN,
  companyCode: policies.emailCode ?? slug,
})

/** None until it has been given a prefix. */
export function employeeEmailOf({ db }: App, { companyId, policies, departedAt }: EmployeeRecord): string | undefined {
  const company = db.companies.get(companyId)
  return company && policies.emailPrefix && !departedAt
    ? `${policies.emailPrefix}.${policies.emailCode ?? emailSettingsOf(company).companyCode}@${MAIL_DOMAIN}`
    : undefined
}
