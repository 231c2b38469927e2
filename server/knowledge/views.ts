import type { KnowledgeItem, KnowledgeProposal } from '@/core/api/knowledge/knowledge'
import { scopeKey } from '@/core/rules/knowledge/knowledge'
import { namedParticipant } from '../company/participants'
import { previewOf } from '../documents/text'
import type { Call } from '../http/route'
import { mayReview, toScope } from './access'
import type { KnowledgeRecord, Scope } from './records'
import { revertTarget, supersededBy } from './versions'

export const mayManageItem = (call: Call, { scope, ownerId }: KnowledgeRecord) =>
  ownerId === call.user.id || mayReview(call, call.member, scope)

/** `whole` adds what lists leave out: the text, and its diff. */
export function toItem(call: Call, item: KnowledgeRecord, whole = false): KnowledgeItem {
  const { id, title, status, version, source, assetKind, hits, createdAt, consentedBy, linesTidied, ownerId } = item
  const canReview = mayReview(call, call.member, item.scope)
  const earlier = canReview ? revertTarget(call, item) : undefined
  return {
    id,
    title,
    status,
    version,
    source,
    assetKind,
    hits,
    createdAt,
    content: whole ? item.content : undefined,
    preview: previewOf(item.content),
    scope: toScope(call, item.scope),
    proposedBy: namedParticipant(call, item.proposedBy),
    owner: ownerId ? namedParticipant(call, ownerId) : undefined,
    verifiedAt: item.verifiedAt ?? null,
    confidence: item.confidence ?? null,
    reviewNote: item.reviewNote ?? null,
    supersedes: supersededBy(call, item, whole && canReview),
    supersededBy: item.supersededBy,
    retiredReason: item.retiredReason ?? null,
    publishError: (status === 'approved' && item.publishError) || null,
    canReview,
    canManage: mayManageItem(call, item),
    canRevert: earlier ? { toVersion: earlier.version } : null,
    privateDm: consentedBy ? { state: 'given', consentedBy: namedParticipant(call, consentedBy) } : null,
    textTidied: linesTidied ? { linesChanged: linesTidied } : null,
  }
}

export const toProposal = (
  call: Call,
  { item, deduplicated }: { item: KnowledgeRecord; deduplicated: boolean },
  asked: Scope = item.scope,
): KnowledgeProposal => ({
  item: toItem(call, item),
  deduplicated,
  scopeKept: scopeKey(asked) !== scopeKey(item.scope),
})
