import type { ApprovalCard } from '@/core/api/inbox/approvals'
import { splitApprovalSummary } from '@/core/rules/inbox/approvals'
import type { App } from '../app'
import { headOver } from '../company/departments'
import { nameOf } from '../company/participants'
import { found } from '../http/refusal'
import { inCompany, recordOf } from '../http/route'
import { myConversation } from '../messaging/access'
import { type MessageDraft, postMessage } from '../messaging/post'
import type { ConversationRecord } from '../messaging/records'
import { fromNow, MINUTE } from '../time'
import { toApproval } from './approval-views'
import { decidersOf, departmentOf } from './approvals'
import type { ApprovalRecord } from './records'

/** A request may be shown again; its earlier cards then point to this one. */
export function postApprovalCard(
  app: App,
  approval: ApprovalRecord,
  conversation: ConversationRecord,
  draft: MessageDraft,
): void {
  // Whoever decides a new request has just got a push about it.
  const told = approval.createdAt > fromNow(-MINUTE) ? decidersOf(app, approval) : []
  const { id: messageId } = postMessage(app, conversation, { ...draft, approvalId: approval.id }, told)
  app.db.approvals.update(approval, { messageId })
}

function named(app: App, id: string | null | undefined) {
  const name = id && nameOf(app, id)
  return name ? { name } : null
}

const askedPersonOf = (app: App, approval: ApprovalRecord) =>
  approval.adminOnly ? null : headOver(app, departmentOf(app, approval))

export const approvalCardRoutes = [
  // Whoever can read the message sees its card, whether or not the request is theirs to decide.
  inCompany('GET /kovra/approvals/:id/card', (call): ApprovalCard => {
    const approval = recordOf(call, call.db.approvals, 'Approval')
    const carrier = call.db.messages.get(call.query('messageId') ?? approval.messageId)
    const message = found(carrier?.approvalId === approval.id && carrier, 'Card')
    const { id: conversationId } = myConversation(call, message.conversationId)
    const newest = call.db.messages.get(approval.messageId)
    return {
      ...toApproval(call, approval),
      askedBy: named(call, askedPersonOf(call, approval)),
      requiresFullReview: approval.kind === 'tool_call' && splitApprovalSummary(approval.summary).detail !== null,
      supersededBy: newest?.conversationId === conversationId && newest.id !== message.id ? newest.id : null,
      hired: named(call, approval.kind === 'agent_hire' ? approval.subject.hiredId : null),
      conversationId,
      messageId: message.id,
    }
  }),
]
