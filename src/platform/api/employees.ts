import type { AgentEgress, AgentEmail, CompanyEgress, EmailSettings } from '@/core/api/employees/employee-policies'
import type { ComputerMigration } from '@/core/api/employees/self-serve'
import type { DirectoryPage } from '@/core/api/platform/companies'
import type {
  CompanyCompaction,
  ComputerChange,
  DeliveryOrder,
  EmployeeChangePreview,
  EmployeeCompaction,
  EmployeeHealth,
  EmployeeMemoryList,
  EmployeeRunsPage,
  RunProcess,
  StoredSessionPolicy,
  WorkDirReport,
} from '@/core/api/platform/employees'
import type { EmployeeDirectoryRow } from '@/core/api/platform/fleet'
import { path } from '@/core/api/request'
import { type DirectoryQuery, get, patch, post, put, queryString, whenSet } from './request'

export interface ChangeOptions {
  previewToken?: string
  conflictChoices?: Record<string, string>
  params?: Record<string, string>
}

const ifFilled = (entries: object | undefined) => (Object.keys(entries ?? {}).length > 0 ? entries : undefined)

const changeOptionsBody = ({ previewToken, conflictChoices, params }: ChangeOptions) => ({
  previewToken: previewToken || undefined,
  conflictChoices: ifFilled(conflictChoices),
  params: ifFilled(params),
})

const employee = (id: string) => path`/kovra/employees/${id}`
const company = (id: string) => path`/kovra/companies/${id}`
const ofCompany = (companyId: string, id: string) => path`/kovra/companies/${companyId}/employees/${id}`
const change = (id: string, kind: string, dryRun: boolean, body: object) =>
  post<EmployeeChangePreview>(`${employee(id)}/${kind}${dryRun ? '?dryRun=1' : ''}`, body)

export const employeesApi = {
  employeeDirectory: (query: DirectoryQuery) =>
    get<DirectoryPage<EmployeeDirectoryRow>>(`/kovra/directory/employees?${queryString(query)}`),
  fleetEmployees: () => get<{ employees: EmployeeDirectoryRow[] }>('/kovra/overview/employees'),

  createEmployee: (companyId: string, order: DeliveryOrder & { requestId: string }) =>
    post<{ replayed?: boolean }>(`${company(companyId)}/employees`, order),
  patchEmployee: (id: string, changes: object) => patch(employee(id), changes),
  upgradeEmployee: (id: string, version: number, dryRun: boolean, options: ChangeOptions = {}) =>
    change(id, 'upgrade', dryRun, { version, ...changeOptionsBody(options) }),
  rebindEmployee: (
    id: string,
    blueprintId: string,
    version: number,
    dryRun: boolean,
    options: ChangeOptions & { confirmUnrelated?: boolean } = {},
  ) =>
    change(id, 'rebind', dryRun, {
      blueprintId,
      version,
      ...changeOptionsBody(options),
      confirmUnrelated: options.confirmUnrelated || undefined,
    }),
  editEmployeeParams: (id: string, dryRun: boolean, options: ChangeOptions) =>
    change(id, 'params', dryRun, changeOptionsBody(options)),
  alignSelfServeEmployee: (id: string, dryRun: boolean, previewToken?: string) =>
    post<EmployeeChangePreview>(`${employee(id)}/align-self-serve`, { dryRun, previewToken }),
  setSessionPolicy: (id: string, policy: object) => put<StoredSessionPolicy>(`${employee(id)}/session-policy`, policy),
  workDirs: (id: string) => get<WorkDirReport>(`${employee(id)}/work-dirs`),
  releaseWorkDir: (id: string, workItemId: string) => post(employee(id) + path`/work-dirs/${workItemId}/release`),
  employeeRuns: (id: string, before?: string) =>
    get<EmployeeRunsPage>(`${employee(id)}/runs${whenSet({ limit: 50, before })}`),
  runReplay: (id: string, runId: string) => get<RunProcess>(employee(id) + path`/runs/${runId}`),
  employeeMemories: (id: string) => get<EmployeeMemoryList>(`${employee(id)}/memories`),
  employeeHealth: (id: string) => get<EmployeeHealth>(`${employee(id)}/health`),
  depart: (id: string) => post(`${employee(id)}/depart`),
  newSession: (id: string) => post(`${employee(id)}/new-session`),
  revokeTokens: (id: string) => post(path`/kovra/agents/${id}/gateway-tokens/revoke`),
  setEmployeeLearningMode: (id: string, mode: 'disabled' | 'confirm_only' | null) =>
    patch(`${employee(id)}/learning-mode`, { mode }),
  setEmployeeDisabledTools: (id: string, disabledTools: string[]) =>
    put(`${employee(id)}/disabled-tools`, { disabledTools }),

  companyEgress: (companyId: string) => get<CompanyEgress>(`${company(companyId)}/sandbox-egress`),
  setCompanyEgress: (companyId: string, mode: string) => put(`${company(companyId)}/sandbox-egress`, { mode }),
  employeeEgress: (companyId: string, id: string) => get<AgentEgress>(`${ofCompany(companyId, id)}/sandbox-egress`),
  setEmployeeEgress: (companyId: string, id: string, mode: string | null) =>
    put(`${ofCompany(companyId, id)}/sandbox-egress`, { mode }),
  companyCompaction: (companyId: string) => get<CompanyCompaction>(`${company(companyId)}/compaction-profile`),
  setCompanyCompaction: (companyId: string, profile: string | null) =>
    put(`${company(companyId)}/compaction-profile`, { profile }),
  employeeCompaction: (companyId: string, id: string) =>
    get<EmployeeCompaction>(`${ofCompany(companyId, id)}/compaction-profile`),
  setEmployeeCompaction: (companyId: string, id: string, profile: string | null) =>
    put(`${ofCompany(companyId, id)}/compaction-profile`, { profile }),
  companyEmailSettings: (companyId: string) => get<EmailSettings>(`${company(companyId)}/email-settings`),
  setCompanyEmailCode: (companyId: string, companyCode: string) =>
    put<{ companyCode: string }>(`${company(companyId)}/email-settings`, { companyCode }),
  employeeEmail: (companyId: string, id: string) => get<AgentEmail>(`${ofCompany(companyId, id)}/email`),
  setEmployeeEmailPrefix: (companyId: string, id: string, prefix: string) =>
    put<{ prefix: string; email: string }>(`${ofCompany(companyId, id)}/email`, { prefix }),

  startEmployeeMigration: (id: string, computerId: string, requestId: string) =>
    post(`${employee(id)}/computer-migrations`, { computerId, requestId }),
  employeeMigrations: (id: string, limit = 1) =>
    get<{ migrations: ComputerMigration[] }>(`${employee(id)}/computer-migrations?limit=${limit}`),
  cancelMigration: (migrationId: string) =>
    post<{ migration: ComputerMigration }>(path`/kovra/computer-migrations/${migrationId}/cancel`, {}),
  retryMigration: (migrationId: string, requestId: string) =>
    post<{ migration: ComputerMigration }>(path`/kovra/computer-migrations/${migrationId}/retry`, { requestId }),
  employeeComputerChange: (id: string) => get<{ change: ComputerChange | null }>(`${employee(id)}/computer-change`),
}
