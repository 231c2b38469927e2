import type * as Api from '@/core/api/platform/requirements'
import { path } from '@/core/api/request'
import { createOnce } from '@/core/request-key'
import { fieldsOf, nonEmptyText } from '@/core/rules/values'
import { adminFetchRaw } from '@/core/transport/admin'
import { ApiError } from '@/core/transport/api-error'
import { del, get, post, postOnce, put } from './request'

type Handed = { material: Api.PlatformMaterial }

const requirementOf = (companyId: string, id: string) => path`/kovra/companies/${companyId}/requirements/${id}`
const at = (id: string) => path`/kovra/decompositions/${id}`

export const platformRequirementsApi = {
  overview: () => get<Api.RequirementsOverview>('/kovra/requirements'),
  requirement: (companyId: string, id: string) => get<Api.DeliveredRequirementDetail>(requirementOf(companyId, id)),
  sendMaterial: (companyId: string, id: string, material: Api.MaterialInput) =>
    postOnce<Handed>(`${requirementOf(companyId, id)}/materials`, material),

  sendAudio(companyId: string, id: string, name: string, file: File): Promise<Handed> {
    const to = requirementOf(companyId, id) + path`/materials/audio?name=${name}`
    const init = { method: 'POST', headers: { 'content-type': file.type || 'application/octet-stream' }, body: file }
    // Another recording may be sent under the same name.
    return createOnce(to, [file.name, file.size, file.lastModified], async (requestId) => {
      const response = await adminFetchRaw(to + path`&requestId=${requestId}`, init)
      const answer = await response.json().catch(() => ({}))
      const { material, error, code } = fieldsOf(answer)
      if (response.ok && material) return answer
      const { status } = response
      throw new ApiError(error ? `${error} (${status})` : String(status), status, nonEmptyText(code) ?? undefined)
    })
  },

  create: (companyId: string, body: { title: string; requirementIds: string[] }) =>
    postOnce<{ decomposition: { id: string } }>(path`/kovra/companies/${companyId}/decompositions`, body),
  decomposition: (id: string) => get<Api.Decomposition>(at(id)),
  save: (id: string, draft: { revision: string; title: string; roles: Api.RoleDraft[] }) =>
    put<Api.Decomposition>(at(id), draft),
  draft: (id: string, replace: boolean) => post<Api.Decomposition>(`${at(id)}/draft`, { replace }),
  finalize: (id: string, request: { revision: string }) => post<Api.Decomposition>(`${at(id)}/finalize`, request),
  version: (id: string, number: number) => get<{ version: Api.DecompositionVersion }>(`${at(id)}/versions/${number}`),
  takeIn: (id: string, requirementId: string) =>
    post<Api.Decomposition & { dropped: number }>(`${at(id)}/requirements`, { requirementId }),
  removeRequirement: (id: string, requirementId: string) =>
    del<Api.Decomposition>(at(id) + path`/requirements/${requirementId}`),
  linkBlueprint: (id: string, roleId: string, link: { blueprintId: string; version: number } | null) =>
    put<Api.Decomposition>(at(id) + path`/roles/${roleId}/blueprint`, link ?? { blueprintId: null }),
  mark: (id: string, roleId: string, mark: Api.ItemRef & { coverage: Api.Coverage | null; note?: string }) =>
    put<Api.Decomposition>(at(id) + path`/roles/${roleId}/coverage`, mark),
}
