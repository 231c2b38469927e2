import type { AgentEmail, CompanyEgress, EmailSettings } from '@/core/api/employees/employee-policies'
import type { AgentOverview, AgentSessionsReport } from '@/core/api/employees/employees'
import { emailSettingsOf } from '../../company/mail-addresses'
import { maySeeProject } from '../../company/project-access'
import { found } from '../../http/refusal'
import { asManager, inCompany } from '../../http/route'
import { agentEgressOf, companyEgressOf, setCompanyEgress, setEmployeeEgress } from '../egress'
import { agentEmailOf, setEmailPrefix } from '../email'
import { overviewOf } from '../overview'
import { sessionsReportOf } from '../sessions'
import { namedEmployee, usableEmployee, workingEmployee } from './named'

export const profileRoutes = [
  inCompany('GET /kovra/agents/:id/overview', (call): AgentOverview => overviewOf(call, namedEmployee(call))),
  inCompany('GET /kovra/agents/:id/sessions', (call): AgentSessionsReport => {
    const employee = usableEmployee(call)
    return sessionsReportOf(call, found(!employee.departedAt && employee, 'Sessions'), (projectId) =>
      maySeeProject(call, projectId),
    )
  }),

  asManager('GET /kovra/sandbox-egress', (call): CompanyEgress => companyEgressOf(call, call.company)),
  asManager('PUT /kovra/sandbox-egress', (call) => setCompanyEgress(call, call.company, call.body.fields.mode)),
  inCompany('GET /kovra/agents/:id/sandbox-egress', (call) => agentEgressOf(call, call.company, namedEmployee(call))),
  asManager('PUT /kovra/agents/:id/sandbox-egress', (call) =>
    setEmployeeEgress(call, call.company, workingEmployee(call), call.body.fields.mode),
  ),

  inCompany('GET /kovra/email-settings', (call): EmailSettings => emailSettingsOf(call.company)),
  inCompany('GET /kovra/agents/:id/email', (call): AgentEmail => agentEmailOf(call, call.company, namedEmployee(call))),
  asManager('PUT /kovra/agents/:id/email', (call) =>
    setEmailPrefix(call, workingEmployee(call), call.body.rawText('prefix')),
  ),
]
