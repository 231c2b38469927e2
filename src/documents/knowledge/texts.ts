// What a review, a consent or a work method says of its own state.
import type { NameOnly } from '@/core/api/common'
import type { KnowledgeProposal } from '@/core/api/knowledge/knowledge'
import type { ConsentOutcome, KnowledgeConsent, KnowledgeReview } from '@/core/api/knowledge/knowledge-cards'
import type { WorkMethodCandidate } from '@/core/api/knowledge/work-methods'
import { type Translate, translateOr } from '@/core/i18n'
import { knowledgeErrorKey } from '@/core/rules/knowledge/knowledge-errors'
import { dotted } from '@/core/rules/lists'
import { oneOf } from '@/core/rules/values'

type FormatTime = (time: string) => string

const decided = (line: string, format: FormatTime, by?: NameOnly, at?: string) =>
  dotted(line, by?.name, at && format(at))

export function proposalText(
  t: Translate,
  { item: { title, status }, deduplicated, scopeKept }: KnowledgeProposal,
): string {
  if (!deduplicated) return t('kn.proposed', { title })
  return t('kn.deduplicated', { title, status: t(`kn.status.${status}`) }) + (scopeKept ? t('kn.dedupScopeKept') : '')
}

export function knowledgeConsentOutcomeKey({ outcome, publishError }: ConsentOutcome) {
  switch (publishError?.code) {
    case 'knowledge_review_forbidden':
      return 'kn.consent.done.handedOver'
    case 'knowledge_document_unsubmitted':
      return 'kn.consent.done.documentUnsubmitted'
    case 'knowledge_major_rewrite_unconfirmed':
      return 'kn.consent.done.majorRewrite'
    default:
      return publishError ? 'kn.consent.done.publishFailed' : (`kn.consent.done.${outcome}` as const)
  }
}

export function consentStatusText(t: Translate, { state, itemStatus }: KnowledgeConsent): string {
  if (state === 'pending') return ''
  const given = oneOf(['published', 'approved', 'rejected', 'review'] as const, itemStatus, 'review')
  return t(`kn.consent.card.status.${state === 'given' ? given : state}`)
}

export const publishErrorText = (t: Translate, code: string) => translateOr(t, knowledgeErrorKey(code), code)

export function knowledgeReviewStatusLine(t: Translate, format: FormatTime, review: KnowledgeReview): string | null {
  const { status, version, publishError, reviewedBy, reviewedAt } = review
  switch (status) {
    case 'candidate':
      return review.can.approve ? null : t('kr.status.waiting')
    case 'approved':
      if (publishError) return t('kr.status.publishFailed', { error: publishErrorText(t, publishError) })
      return t(review.publishFailed ? 'kr.status.publishFailedQuiet' : 'kr.status.publishing')
    case 'published':
      return decided(t('kr.status.published', { version }), format, reviewedBy, reviewedAt)
    case 'rejected':
      return decided(t('kr.status.rejected'), format, reviewedBy, reviewedAt)
    case 'retired':
      return t('kr.status.retired')
  }
}

export function workMethodStatusLine(t: Translate, format: FormatTime, candidate: WorkMethodCandidate): string | null {
  const { status, title, decidedBy, decidedAt } = candidate
  const version = candidate.version ?? ''
  switch (status) {
    case 'pending':
      return candidate.can.confirm ? null : t('wm.status.waitConfirm')
    case 'waiting_consent':
      return null
    case 'active':
      return decided(t('wm.status.active', { version, title }), format, decidedBy, decidedAt)
    case 'retired':
      return t('wm.status.retired', { version, title })
    case 'replaced':
      return t(candidate.voidReason ? 'wm.status.void' : 'wm.status.replaced')
    case 'expired':
      return t('wm.status.expired')
    case 'rejected':
      return candidate.body ? decided(t('wm.status.dismissed'), format, decidedBy, decidedAt) : t('wm.status.declined')
  }
}
