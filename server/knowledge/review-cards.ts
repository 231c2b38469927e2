import type { KnowledgeReview } from '@/core/api/knowledge/knowledge-cards'
import { isReviewPending } from '@/core/rules/knowledge/knowledge'
import type { App } from '../app'
import { departmentAndAbove } from '../company/departments'
import { requireFlag } from '../company/flags'
import { employeesOf, namedParticipant } from '../company/participants'
import { maySeeProject } from '../company/project-access'
import { type Call, inCompany } from '../http/route'
import {
  documentOf,
  itemInSight,
  known,
  mayReview,
  maySeeKnowledge,
  requireKnowledge,
  requireReviewer,
  toScope,
} from './access'
import { label } from './items'
import type { KnowledgeRecord } from './records'
import { approve, reject } from './review'
import { supersededBy } from './versions'

function employeesInScope(app: App, { companyId, scope: { type, id } }: KnowledgeRecord) {
  return employeesOf(app, companyId).filter((employee) => {
    if (type === 'department') return departmentAndAbove(app, employee.departmentId).some((each) => each.id === id)
    if (type === 'project') return app.db.projects.get(id)?.members.some((member) => member.id === employee.id)
    return type === 'company' || employee.positionCode === id
  })
}

function toCard(call: Call, item: KnowledgeRecord): { card: KnowledgeReview } {
  const { id: itemId, title, status, version, assetKind, reviewedBy, reviewedAt } = item
  const isSeen = maySeeKnowledge(call, item)
  const isReviewer = mayReview(call, call.member, item.scope)
  const mayAct = isReviewer && isReviewPending(item)
  const old = supersededBy(call, item, isReviewer)
  const publishFailed = status === 'approved' && Boolean(item.publishError)
  const card: KnowledgeReview = {
    itemId,
    title,
    status,
    version,
    assetKind,
    reviewedAt,
    publishFailed,
    scope: toScope(call, item.scope),
    change: old ? 'revision' : 'new',
    replaces: old && { version: old.version },
    standingAudience: employeesInScope(call, item).length,
    content: isSeen ? item.content : '',
    contentHidden: !isSeen,
    diff: old?.diff ?? null,
    supersedes: old && { ...old, diff: undefined },
    proposedBy: namedParticipant(call, item.proposedBy),
    reviewedBy: reviewedBy ? namedParticipant(call, reviewedBy) : undefined,
    can: { approve: mayAct, reject: mayAct && status === 'candidate', changeKind: mayAct },
    publishError: (publishFailed && isReviewer && item.publishError) || null,
    documentId: (isSeen && documentOf(call, item)?.id) || null,
  }
  return { card }
}

function reviewedInChat(call: Call): KnowledgeRecord {
  const item = itemInSight(call)
  requireFlag(call, call.company.id, 'kovra_knowledge_chat_review', 'knowledge_chat_review_disabled')
  return item
}

export const reviewCardRoutes = [
  // A notice in a group names the proposal to everyone there, so they see how it goes on, though not its text.
  inCompany('GET /kovra/knowledge/review-cards/:id', (call) => {
    const stored = call.db.knowledge.get(call.param('id'))
    const isNamed =
      stored?.companyId === call.company.id &&
      maySeeProject(call, stored.scope.id) &&
      maySeeProject(call, stored.projectId)
    const item = known(stored && (isNamed || maySeeKnowledge(call, stored)) && stored, 'knowledge_item_not_found')
    requireKnowledge(call)
    return toCard(call, item)
  }),

  inCompany('POST /kovra/knowledge/review-cards/:id/approve', (call) => {
    const { body } = call
    const item = reviewedInChat(call)
    requireReviewer(call, item)
    const labelled = body.has('assetKind') ? label(call, item, body.fields.assetKind) : item
    return toCard(call, approve(call, labelled, body.flag('confirmMajorRewrite', false)))
  }),

  inCompany('POST /kovra/knowledge/review-cards/:id/reject', (call) =>
    toCard(call, reject(call, reviewedInChat(call), call.body.optionalText('reason', 500))),
  ),
]
