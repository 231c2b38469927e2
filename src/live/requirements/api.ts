import type { RequirementFile, RequirementPatch, Resolution, SpeakerMap } from '@/core/api/live/requirements'
import { buildQuery, flag, get, path, post, postOnce, put } from '@/core/api/request'
import { useResource } from '@/core/resource'
import {
  normalizeMaterial,
  normalizeMaterialTranscript,
  normalizeRequirementDocument,
  normalizeRequirementFiles,
} from '@/core/rules/live/material-records'
import {
  normalizeDeliveries,
  normalizeRequirement,
  normalizeRequirementContent,
  normalizeRequirementList,
  normalizeRequirementVersion,
} from '@/core/rules/live/requirement-records'
import { fieldsOf, numberOrNull, stringOrNull } from '@/core/rules/values'

const ROOT = '/kovra/requirements'
const at = (id: string) => ROOT + path`/${id}`
const materialAt = (id: string, materialId: string) => at(id) + path`/materials/${materialId}`

function required<Value>(value: Value | null): Value {
  if (value === null) throw new Error('unknown')
  return value
}

const requirementIn = (answer: unknown) => required(normalizeRequirement(fieldsOf(answer).requirement))
const materialIn = (answer: unknown) => required(normalizeMaterial(fieldsOf(answer).material))

function normalizeEditResult(answer: unknown) {
  const [requirement, { version, written, change }] = [requirementIn(answer), fieldsOf(answer)]
  return {
    requirement,
    version: numberOrNull(version) ?? requirement.currentVersion,
    written: written !== false,
    summary: stringOrNull(fieldsOf(change).summary),
  }
}

export type RequirementEditResult = ReturnType<typeof normalizeEditResult>

/** The version that the person saw. A change to any other is refused. */
type Based = { baseVersion: number }

export const requirementsApi = {
  list: ({ archived = false } = {}) =>
    get(ROOT + buildQuery({ archived: flag(archived) })).then(normalizeRequirementList),
  create: (title: string) => postOnce(ROOT, { title }).then(requirementIn),
  detail: async (id: string) => required(normalizeRequirementDocument(await get(at(id)))),
  async version(id: string, number: number) {
    const { version } = fieldsOf(await get(`${at(id)}/versions/${number}`))
    const content = normalizeRequirementContent(fieldsOf(version).content)
    return { version: required(normalizeRequirementVersion(version)), content }
  },

  confirm: (id: string, version: number) => post(`${at(id)}/confirm`, { version }).then(requirementIn),
  deliver: async (id: string, version: number) =>
    normalizeDeliveries(fieldsOf(await post(`${at(id)}/deliver`, { version })).deliveries),

  edit: (id: string, baseVersion: number, patch: RequirementPatch) =>
    put(`${at(id)}/content`, { baseVersion, patch }).then(normalizeEditResult),
  resolve: (id: string, body: Based & Resolution & { itemId: string }) =>
    post(`${at(id)}/resolve`, body).then(normalizeEditResult),
  split: (id: string, body: Based & { itemIds: string[]; title: string }) =>
    post(`${at(id)}/split`, body).then(requirementIn),
  merge: (id: string, body: Based & { fromId: string; fromBaseVersion: number }) =>
    post(`${at(id)}/merge`, body).then(normalizeEditResult),

  files: (conversationId: string) =>
    get(`${ROOT}/files${buildQuery({ conversationId })}`).then(normalizeRequirementFiles),
  addMaterial: (id: string, { messageId, attachmentIndex }: RequirementFile) =>
    postOnce(`${at(id)}/materials`, { messageId, attachmentIndex }).then(materialIn),
  retryMaterial: (id: string, materialId: string) => post(`${materialAt(id, materialId)}/retry`, {}).then(materialIn),
  transcript: async (id: string, materialId: string) =>
    required(normalizeMaterialTranscript(await get(`${materialAt(id, materialId)}/transcript`))),
  setSpeakers: (id: string, materialId: string, speakers: SpeakerMap) =>
    put(`${materialAt(id, materialId)}/speakers`, { speakers }).then(materialIn),
}

export const useRequirementList = ({ archived = false, wanted = true } = {}) =>
  useResource(wanted ? `requirements:${archived}` : null, () => requirementsApi.list({ archived }))
