import type { GrantableRole } from '@/core/api/company/companies'
import type { ContractEntitlement } from '@/core/api/company/entitlement'
import type { AuditEventPage } from '@/core/api/platform/audit'
import type * as Api from '@/core/api/platform/companies'
import { path } from '@/core/api/request'
import type { AuditFilters } from '../routing/route'
import { type DirectoryQuery, get, patch, post, put, putOrDelete, queryString, whenSet } from './request'

export type SummaryOffsets = Partial<Record<`${'urgent' | 'later' | 'expiring'}Offset`, number>>

export const companiesApi = {
  companyDirectory: (query: DirectoryQuery) =>
    get<Api.DirectoryPage<Api.CompanyDirectoryRow>>(`/kovra/directory/companies?${queryString(query)}`),
  directorySummary: (offsets: SummaryOffsets) =>
    get<Api.DirectorySummary>(`/kovra/directory/summary?${queryString(offsets)}`),
  overview: () => get('/kovra/overview'),

  companies: (search = '', offset = 0, limit = 25) =>
    get<Api.CompanyList>(`/kovra/companies?${queryString({ search, offset, limit })}`),
  company: (id: string) => get<Api.PlatformCompanyDetail>(path`/kovra/companies/${id}`),
  companyProvisionReceipt: (requestId: string) =>
    get<Api.ProvisionReceipt>(path`/kovra/company-provision-receipts/${requestId}`),
  createCompany: (body: Api.ProvisionRequest) => post<Api.ProvisionResult>('/kovra/companies', body),
  putEntitlement: (id: string, entitlement: ContractEntitlement) =>
    put(path`/kovra/companies/${id}/entitlement`, entitlement),

  engines: (id: string) => get<Api.EngineSettings>(path`/kovra/companies/${id}/engines`),
  putEngines: (id: string, engines: string[], acknowledge?: { engine: string; textVersion: string }[]) =>
    put(path`/kovra/companies/${id}/engines`, { engines, acknowledge }),
  flag: (id: string, key: string, enabled: boolean | null) =>
    putOrDelete(path`/kovra/companies/${id}/flags/${key}`, enabled === null ? null : { enabled }),
  directConnectorTrainers: (id: string) =>
    get<Api.DirectConnectorTrainerList>(path`/kovra/companies/${id}/direct-connectors/trainers`),

  companyRoutines: (id: string) => get<{ routines: Api.CompanyRoutine[] }>(path`/kovra/companies/${id}/routines`),
  setRoutineStatus: (id: string, routineId: string, status: 'active' | 'paused') =>
    patch(path`/kovra/companies/${id}/routines/${routineId}/status`, { status }),
  transferRoutineOwner: (id: string, routineId: string, newOwnerId: string) =>
    post(path`/kovra/companies/${id}/routines/${routineId}/transfer-owner`, { newOwnerId }),
  loginLink: (body: { email: string; companyId: string; role: GrantableRole }) =>
    post<Api.OnboardingLink>('/kovra/login-links', body),

  audit(companyId = '', limit = 50, before?: string, { kind, actor, objectId, from, until }: AuditFilters = {}) {
    return get<AuditEventPage>(
      `/kovra/audit-events${whenSet({ limit, companyId, before, kind, actor, objectId, from, until })}`,
    )
  },
}
