import type * as Api from '@/core/api/platform/rollout'
import type {
  BlueprintStatus,
  BlueprintVersion,
  CompanyBlueprintAccess,
  SkillPack,
  SkillPackMount,
} from '@/core/api/platform/templates'
import { path } from '@/core/api/request'
import { del, get, post, postOnce, put, whenSet } from './request'

const versionOf = (id: string, version: number) => path`/kovra/blueprints/${id}/versions/${version}`
const batchesOf = (id: string) => path`/kovra/blueprints/${id}/upgrade-batches`

export const templatesApi = {
  blueprints: () => get<{ blueprints: BlueprintVersion[] }>('/kovra/blueprints'),
  companyBlueprints: (companyId: string) => get<CompanyBlueprintAccess>(path`/kovra/companies/${companyId}/blueprints`),
  blueprint: (id: string, version: number) => get<{ blueprint: BlueprintVersion }>(versionOf(id, version)),
  blueprintStatus: (id: string, version: number, status: BlueprintStatus) =>
    post(`${versionOf(id, version)}/status`, { status }),
  blueprintQuality: (id: string, days: number) =>
    get<Api.BlueprintQualityReport>(path`/kovra/blueprints/${id}/quality?days=${days}`),
  blueprintEmployees: (id: string) =>
    get<{ employees: Api.BlueprintEmployeeRow[] }>(path`/kovra/blueprints/${id}/employees`),
  evaluations: (id: string, version: number) =>
    get<{ evaluations: Api.EvaluationRecord[] }>(`${versionOf(id, version)}/evaluations`),
  recordEvaluation: (id: string, version: number, body: Omit<Api.EvaluationRecord, 'recordedAt'>) =>
    post(`${versionOf(id, version)}/evaluations`, body),

  grants: (id: string) => get<{ grants: Api.CompanyBlueprintGrant[] }>(path`/kovra/blueprints/${id}/grants`),
  grant: (id: string, companyId: string) => post(path`/kovra/blueprints/${id}/grants`, { companyId }),
  pinGrant: (id: string, companyId: string, version: number | null) =>
    put<Api.GrantPinResult>(path`/kovra/blueprints/${id}/grants/${companyId}/pin`, { version }),
  revokeGrant: (id: string, companyId: string) => del(path`/kovra/blueprints/${id}/grants/${companyId}`),

  upgradeBatches: (id: string, before?: string) => get<Api.UpgradeBatchPage>(batchesOf(id) + whenSet({ before })),
  upgradeBatch: (id: string, requestId: string) => get<Api.UpgradeBatch>(batchesOf(id) + path`/${requestId}`),
  createUpgradeBatch: (id: string, requestId: string, version: number, employeeIds: string[]) =>
    post<Api.UpgradeBatch>(batchesOf(id), { requestId, version, employeeIds }),
  runUpgradeBatchItem: (id: string, requestId: string, agentId: string, attempt: number) =>
    post<{ item: Api.UpgradeBatchItem }>(batchesOf(id) + path`/${requestId}/employees/${agentId}`, { attempt }),

  skillPacks: () => get<{ packs: SkillPack[] }>('/kovra/skill-packs'),
  publishSkillPack: (pack: Omit<SkillPack, 'createdAt'>) => postOnce<{ pack: SkillPack }>('/kovra/skill-packs', pack),
  employeeSkillPacks: (employeeId: string) =>
    get<{ mounts: SkillPackMount[] }>(path`/kovra/employees/${employeeId}/skill-packs`),
  mountSkillPack: (employeeId: string, body: { packId: string; packVersion: number; sourceKind: 'manual' }) =>
    post<{ filesWritten?: number }>(path`/kovra/employees/${employeeId}/skill-packs/mount`, body),
  unmountSkillPack: (employeeId: string, body: object) =>
    post(path`/kovra/employees/${employeeId}/skill-packs/unmount`, body),
}
