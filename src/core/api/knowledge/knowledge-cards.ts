// The two questions about knowledge that are put in chat: "may this be shared?" and "may this be published?".
import type { Iso, Named, NameOnly, Rows, Titled } from '../common'
import { get, path, post } from '../request'
import type { AssetKind, DiffLine, KnowledgeScope, KnowledgeStatus, RewriteOptions, Supersedes } from './knowledge'

export type ConsentState = 'pending' | 'given' | 'declined' | 'lapsed' | 'duplicate' | 'withdrawn'

export interface KnowledgeConsent extends Titled {
  content: string
  scope: KnowledgeScope
  state: ConsentState
  itemStatus?: KnowledgeStatus
  revision: boolean
  employee: Named
  titleEditable?: boolean
}

export interface ConsentOutcome {
  outcome: 'approved' | 'review' | 'duplicate'
  item?: { title: string }
  publishError?: { code: string }
}

export interface KnowledgeReview {
  itemId: string
  title: string
  status: KnowledgeStatus
  version: number
  scope: KnowledgeScope
  change: 'new' | 'revision'
  replaces: { version: number } | null
  assetKind: AssetKind
  standingAudience: number
  content: string
  contentHidden: boolean
  diff: DiffLine[] | null
  proposedBy: NameOnly
  can: { approve: boolean; reject: boolean; changeKind: boolean }
  publishError: string | null
  publishFailed: boolean
  reviewedBy?: NameOnly
  reviewedAt?: Iso
  documentId: string | null
  supersedes: Supersedes | null
}

const consent = (id: string) => path`/kovra/knowledge/consents/${id}`
const review = (itemId: string) => path`/kovra/knowledge/review-cards/${itemId}`

export const knowledgeConsents = () => get<Rows<KnowledgeConsent>>('/kovra/knowledge/consents')
export const knowledgeConsentCard = (id: string) => get<{ card: KnowledgeConsent }>(consent(id))
export const acceptKnowledgeConsent = (id: string, answer: { title?: string; content?: string }) =>
  post<ConsentOutcome>(`${consent(id)}/accept`, answer)
export const declineKnowledgeConsent = (id: string) => post(`${consent(id)}/decline`, {})
export const reviewCard = (itemId: string) => get<{ card: KnowledgeReview }>(review(itemId))
export const approveReviewCard = (itemId: string, assetKind?: AssetKind, options?: RewriteOptions) =>
  post<{ card: KnowledgeReview }>(`${review(itemId)}/approve`, {
    assetKind: assetKind || undefined,
    confirmMajorRewrite: options?.confirmMajorRewrite || undefined,
  })
export const rejectReviewCard = (itemId: string, reason?: string) =>
  post<{ card: KnowledgeReview }>(`${review(itemId)}/reject`, { reason: reason || undefined })
