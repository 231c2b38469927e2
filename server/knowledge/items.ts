import type { KnowledgePage, KnowledgeProposal } from '@/core/api/knowledge/knowledge'
import { KNOWLEDGE_LABELS } from '@/core/rules/knowledge/assets'
import { isReviewPending } from '@/core/rules/knowledge/knowledge'
import { isOneOf } from '@/core/rules/values'
import { flagsOf } from '../company/flags'
import { namedParticipant } from '../company/participants'
import { limitIn } from '../http/operator'
import { conflict, forbidden, invalid, unavailable } from '../http/refusal'
import { type Call, inCompany } from '../http/route'
import { pairId } from '../ids'
import type { TodoEntry } from '../inbox/todo'
import { newestFirst, now } from '../time'
import { itemInSight, mayReview, maySeeKnowledge, requireKnowledge, requireReviewer } from './access'
import type { KnowledgeRecord } from './records'
import {
  addVersion,
  approve,
  changeItem,
  MAX_CONTENT_LENGTH,
  propose,
  publish,
  record,
  reject,
  retire,
  successorOf,
  unsubmittedEdits,
  wouldOverwriteEdits,
} from './review'
import { lineOf, pendingIn, publishedIn, revertTarget, supersededBy } from './versions'
import { mayManageItem, toItem, toProposal } from './views'

const allOf = ({ db, company }: Call) => db.knowledge.by('company', company.id)
const toReview = (call: Call) =>
  allOf(call).filter((item) => isReviewPending(item) && mayReview(call, call.member, item.scope))

export const publishedFor = (call: Call) =>
  allOf(call).filter((item) => item.status === 'published' && maySeeKnowledge(call, item))

export const projectOf = ({ scope, projectId }: KnowledgeRecord) => (scope.type === 'project' ? scope.id : projectId)

function listed(call: Call): KnowledgeRecord[] {
  const filter = call.query('filter')
  if (filter === 'review') return toReview(call)
  if (filter !== 'mine') return publishedFor(call)
  return allOf(call).filter(({ proposedBy, consentedBy }) => [proposedBy, consentedBy].includes(call.user.id))
}

/** A cursor is a place in the order, not a row, so that it outlives a row that leaves the list. */
function itemsPage(call: Call): KnowledgePage {
  requireKnowledge(call)
  const [q = '', cursor, project] = ['q', 'cursor', 'project'].map((name) => call.query(name))
  const placeOf = ({ createdAt, id }: KnowledgeRecord) => pairId(createdAt, id)
  const rest = newestFirst(listed(call), placeOf).filter(
    (item) =>
      (!cursor || placeOf(item).localeCompare(cursor) < 0) &&
      item.title.toLowerCase().includes(q.toLowerCase()) &&
      (!project || (projectOf(item) ?? 'none') === project) &&
      (call.query('withoutDocument') !== 'true' || item.source.type !== 'document'),
  )
  const rows = rest.slice(0, limitIn(call, 20))
  const last = rest.length > rows.length && rows.at(-1)
  return {
    rows: rows.map((item) => toItem(call, item)),
    nextCursor: last ? placeOf(last) : null,
    reviewCount: toReview(call).length,
  }
}

export function requirePublished(item: KnowledgeRecord): KnowledgeRecord {
  if (item.status !== 'published') throw conflict('This knowledge is not published', 'knowledge_item_not_published')
  return item
}

function managed(call: Call): KnowledgeRecord {
  const item = itemInSight(call)
  if (!mayManageItem(call, item)) throw forbidden('You may not manage this', 'knowledge_review_forbidden')
  return item
}

export function label(call: Call, item: KnowledgeRecord, assetKind: unknown): KnowledgeRecord {
  if (!isOneOf(KNOWLEDGE_LABELS, assetKind)) throw invalid('Unknown kind', 'invalid_asset_kind')
  record(call, 'asset_kind_changed', item, { from: item.assetKind, assetKind })
  return changeItem(call, item, { assetKind })
}

function revert(call: Call) {
  const item = requirePublished(itemInSight(call))
  requireReviewer(call, item)
  const earlier = revertTarget(call, item)
  if (!earlier) throw conflict('There is no earlier version', 'knowledge_no_previous_version')
  if (pendingIn(lineOf(call, item))) throw conflict('A version is in review', 'knowledge_revert_pending_version')
  if (earlier.content === item.content) throw conflict('Both have the same text', 'knowledge_revert_duplicate')
  const next = addVersion(call, { ...successorOf(item, earlier.content, call.user.id), title: earlier.title })
  if (wouldOverwriteEdits(call, next)) throw unsubmittedEdits()
  record(call, 'knowledge_item_reverted', next, {
    restoredVersion: earlier.version,
    reason: call.body.optionalText('reason'),
  })
  return { item: toItem(call, publish(call, next, call.user.id)), restored: { version: earlier.version } }
}

export const reviewTodos = (call: Call) =>
  (flagsOf(call, call.company.id).kovra_knowledge_service ? toReview(call) : []).map((item): TodoEntry => {
    const { id: itemId, title, createdAt, proposedBy } = item
    const old = supersededBy(call, item)
    const rewrite = old && {
      majorRewrite: Number(old.majorRewrite),
      supersedesVersion: old.version,
      keptRatio: old.keptRatio,
    }
    const agent = call.db.employees.get(proposedBy) ? namedParticipant(call, proposedBy) : null
    return { key: pairId('knowledge', itemId), kind: 'knowledge', title, createdAt, agent, ref: { itemId, ...rewrite } }
  })

export const itemRoutes = [
  inCompany('GET /kovra/knowledge/items', itemsPage),
  inCompany('GET /kovra/knowledge/items/:id', (call) => ({ item: toItem(call, itemInSight(call), true) })),
  inCompany('POST /kovra/knowledge/items/:id/revert', revert),

  inCompany.waiting('POST /kovra/knowledge/items/:id/approve', async (call) => {
    // A refusal undoes its write, and the approval must stand also when publishing fails.
    const item = call.store.write(() => approve(call, itemInSight(call), call.body.flag('confirmMajorRewrite', false)))
    if (item.publishError) throw unavailable('The knowledge service did not take it', item.publishError)
  }),

  inCompany('POST /kovra/knowledge/items/:id/reject', (call) => {
    const item = itemInSight(call)
    const reason = call.body.optionalText('reason')
    if (!reason) throw invalid('Say why it is rejected', 'reason_required')
    reject(call, item, reason)
  }),

  inCompany('POST /kovra/knowledge/items/:id/verify', (call) => {
    const item = changeItem(call, requirePublished(managed(call)), { verifiedAt: now(), verifiedBy: call.user.id })
    record(call, 'knowledge_item_verified', item)
  }),

  inCompany('POST /kovra/knowledge/items/:id/retire', (call) => {
    const item = managed(call)
    // Abandoning a publication that failed halfway takes the older version with it.
    const older = item.status === 'approved' ? publishedIn(lineOf(call, item)) : undefined
    if (item.status !== 'approved') requirePublished(item)
    if (older) requireReviewer(call, older)
    for (const each of older ? [item, older] : [item])
      retire(call, each, { retiredReason: call.body.optionalText('reason') ?? undefined })
    return { upstreamDeleted: true }
  }),

  inCompany('POST /kovra/knowledge/items/:id/revise', (call): KnowledgeProposal => {
    const item = requirePublished(itemInSight(call))
    return toProposal(
      call,
      propose(call, successorOf(item, call.body.rawText('content', MAX_CONTENT_LENGTH), call.user.id)),
    )
  }),

  inCompany('PUT /kovra/assets/knowledge/:id/kind', (call) => {
    const item = itemInSight(call, 'asset_not_found')
    const isOwnProposal = item.status === 'candidate' && item.proposedBy === call.user.id
    if (!isOwnProposal && !mayReview(call, call.member, item.scope)) {
      throw forbidden('You may not change its kind', 'asset_label_forbidden')
    }
    label(call, item, call.body.fields.assetKind)
  }),
]
