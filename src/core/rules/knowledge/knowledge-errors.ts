// The server's refusals about knowledge that have words of their own.
import { isOneOf, keyOfCode } from '../values'

const KNOWLEDGE_ERRORS = [
  'knowledge_review_disabled',
  'knowledge_disabled',
  'knowledge_not_writable',
  'knowledge_review_forbidden',
  'knowledge_item_not_found',
  'knowledge_item_not_pending',
  'knowledge_item_stale',
  'knowledge_item_not_published',
  'knowledge_item_publishing',
  'knowledge_review_managed',
  'knowledge_scope_denied',
  'reason_required',
  'department_not_found',
  'department_archived',
  'position_not_found',
  'position_archived',
  'project_not_found',
  'project_archived',
  'empty_content',
  'upstream_error',
  'upstream_timeout',
  'upstream_unreachable',
  'not_found',
  'invalid_scope',
  'work_item_not_completed',
  'work_item_not_found',
  'nothing_selected',
  'document_not_found',
  'message_not_found',
  'comment_not_found',
  'knowledge_version_truncated',
  'document_read_only',
  'consent_title_fixed',
  'knowledge_document_unsubmitted',
  'document_text_differs',
  'knowledge_item_has_document',
  'knowledge_item_pending_version',
  'knowledge_item_changed',
  'knowledge_document_scope_too_narrow',
  'knowledge_major_rewrite_unconfirmed',
  'knowledge_no_previous_version',
  'knowledge_revert_pending_version',
  'knowledge_revert_duplicate',
  'knowledge_document_unavailable',
] as const

const REVIEW_ERRORS = [
  'knowledge_review_forbidden',
  'knowledge_item_not_pending',
  'knowledge_item_publishing',
  'knowledge_item_stale',
  'knowledge_item_not_found',
  'knowledge_chat_review_disabled',
  'invalid_asset_kind',
] as const

const REVIEW_DOCUMENT_ERRORS = [
  'knowledge_document_unsubmitted',
  'knowledge_document_round_trip',
  'knowledge_document_unavailable',
]

export const isDocumentUnsubmitted = (code: unknown) => code === 'knowledge_document_unsubmitted'
export const isMajorRewriteUnconfirmed = (code: unknown) => code === 'knowledge_major_rewrite_unconfirmed'
export const isReviewDocumentError = (code: unknown) => isOneOf(REVIEW_DOCUMENT_ERRORS, code)

export const knowledgeErrorKey = (code: unknown) => keyOfCode('kn.err.', KNOWLEDGE_ERRORS, code)

export const revertErrorKey = (code: unknown) =>
  isDocumentUnsubmitted(code) ? 'kn.revert.err.unsubmitted' : knowledgeErrorKey(code)

export const reviewErrorKey = (code: unknown) =>
  isReviewDocumentError(code) ? 'kr.err.document' : keyOfCode('kr.err.', REVIEW_ERRORS, code)
