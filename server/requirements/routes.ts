import type {
  Requirement,
  RequirementContent,
  RequirementDelivery,
  RequirementDocument,
  RequirementEditAnswer,
  RequirementVersion,
} from '@/core/api/live/requirements'
import { MAX_REQUIREMENT_TITLE_CHARS } from '@/core/rules/live/requirements'
import { createOnce } from '../http/once'
import { found, invalid } from '../http/refusal'
import { type Call, inCompany } from '../http/route'
import { newestFirst, now } from '../time'
import { atBase, changeable, maySee, requireRequirements, visibleRequirement } from './access'
import { deliver } from './deliveries'
import { mergeInto, patchItems, resolveDispute, splitOff } from './edits'
import type { RequirementVersionRecord } from './records'
import { createRequirement, versionOf } from './versions'
import { toDeliveries, toDocument, toRequirement, toVersion } from './views'

/** As it is after the change. */
const answerWith = (call: Call, id?: string): { requirement: Requirement } => ({
  requirement: toRequirement(call, visibleRequirement(call, id)),
})

function edited(call: Call, written: RequirementVersionRecord | null): RequirementEditAnswer {
  const { requirement } = answerWith(call)
  const change = written ? { summary: written.change.summary } : undefined
  return { requirement, version: requirement.currentVersion, written: written !== null, change }
}

const titleOf = ({ body }: Call) => body.text('title', MAX_REQUIREMENT_TITLE_CHARS)

export const requirementRoutes = [
  inCompany('GET /kovra/requirements', (call): { requirements: Requirement[] } => {
    requireRequirements(call)
    const listed = call.db.requirements
      .by('company', call.company.id)
      .filter((each) => each.archived === (call.query('archived') === '1') && maySee(call, each))
    return { requirements: newestFirst(listed, (each) => each.updatedAt).map((each) => toRequirement(call, each)) }
  }),

  inCompany('POST /kovra/requirements', (call) =>
    answerWith(
      call,
      createOnce(call, 'Requirement', call.db.requirements, () =>
        createRequirement(call, { companyId: call.company.id, ownerId: call.user.id, title: titleOf(call) }),
      ).id,
    ),
  ),

  inCompany('GET /kovra/requirements/:id', (call): RequirementDocument => toDocument(call, visibleRequirement(call))),

  inCompany(
    'GET /kovra/requirements/:id/versions/:version',
    (call): { version: RequirementVersion & { content: RequirementContent } } => {
      const version = found(versionOf(call, visibleRequirement(call), Number(call.param('version'))), 'Version')
      return { version: { ...toVersion(version), content: version.content } }
    },
  ),

  inCompany('POST /kovra/requirements/:id/confirm', (call) => {
    const requirement = changeable(call, 'canManage')
    const { version } = found(versionOf(call, requirement, call.body.number('version', 1, Infinity)), 'Version')
    call.db.requirements.update(requirement, { confirmedVersion: version, updatedAt: now() })
    return answerWith(call)
  }),

  inCompany('POST /kovra/requirements/:id/deliver', (call): { deliveries: RequirementDelivery[] } => {
    const delivered = deliver(
      call,
      changeable(call, 'canDeliver'),
      call.body.number('version', 1, Infinity),
      call.user.id,
    )
    return { deliveries: toDeliveries(call, delivered) }
  }),

  inCompany('PUT /kovra/requirements/:id/content', (call) => {
    const [requirement, patch] = [atBase(call, changeable(call, 'canEdit')), call.body.object('patch')]
    if (!patch) throw invalid('patch is required')
    return edited(call, patchItems(call, requirement, patch, call.user.id))
  }),

  inCompany('POST /kovra/requirements/:id/resolve', (call) =>
    edited(call, resolveDispute(call, atBase(call, changeable(call, 'canManage')), call.body, call.user.id)),
  ),

  inCompany('POST /kovra/requirements/:id/split', (call) => {
    const from = atBase(call, changeable(call, 'canManage'))
    return answerWith(call, splitOff(call, from, call.body.texts('itemIds'), titleOf(call), call.user.id).id)
  }),

  inCompany('POST /kovra/requirements/:id/merge', (call) => {
    const into = atBase(call, changeable(call, 'canManage'))
    const from = atBase(call, changeable(call, 'canManage', call.body.text('fromId')), 'fromBaseVersion')
    return edited(call, mergeInto(call, into, from, call.user.id))
  }),
]
