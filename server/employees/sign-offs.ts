// An employee that needs a yes in a chat: for a tool call, or for more credits.
import { APPROVAL_DETAIL_SEPARATOR } from '@/core/rules/inbox/approvals'
import type { App } from '../app'
import { inLanguageOf } from '../company/language'
import { employeeOf } from '../company/participants'
import { postApprovalCard } from '../inbox/approval-cards'
import { announceInbox, askApproval, pendingApprovals } from '../inbox/approvals'
import type { ApprovalOf, ApprovalRecord } from '../inbox/records'
import { job, later } from '../jobs'
import { openTo } from '../messaging/access'
import { postMessage } from '../messaging/post'
import { now, SECOND } from '../time'
import type { TurnRecord } from './records'
import type { Script } from './script'
import { wakeEmployee } from './turns'

const english = {
  words: /\bapproval\b/i,
  activity: 'drafting the refund',
  draft: 'The refund is ready. It moves money, so I need a yes first.',
  summary: 'Refund $84.00 to Pier Café\nTwo bags of order 2291 arrived torn.',
  fields: 'order: 2291\ncustomer: Pier Café\namount: 84.00 USD\nmethod: original payment\nreason: damaged in transit',
  done: 'Done, exactly as approved.',
  sentBack: (reason: string | null) => `Understood, I won’t go ahead.${reason ? ` Your reason: “${reason}”` : ''}`,
  waitsForCredits: 'I’ll pick this up again once more credits are approved.',
}

const chinese: typeof english = {
  words: /\bapproval\b|审批/i,
  activity: '起草退款单',
  draft: '退款单已经填好。这一步会动钱，需要先确认。',
  summary: '给订单 SJ-20817 退款 268 元\n盖碗在运输中磕损，客人已发来照片。',
  fields: '订单号：SJ-20817\n商品：青瓷盖碗 × 1\n金额：268.00 元\n方式：原路退回\n原因：运输破损',
  done: '已经按批准的内容办好了。',
  sentBack: (reason) => `明白，这一步我不做了。${reason ? `退回的原因：“${reason}”` : ''}`,
  waitsForCredits: '追加的积分批下来以后，我会接着处理这条消息。',
}

const textsOf = (app: App, companyId: string) => inLanguageOf(app, companyId, english, chinese)

/** Asked for the same call again, it shows the waiting request anew. */
export function toolApprovalScript(app: App, turn: TurnRecord): Script | undefined {
  const { companyId, conversationId, employeeId: agentId } = turn
  const texts = textsOf(app, companyId)
  if (!texts.words.test(turn.prompt)) return undefined
  const summary = [texts.summary, APPROVAL_DETAIL_SEPARATOR, texts.fields].join('\n')

  function afterwards() {
    const conversation = openTo(app, conversationId, agentId)
    if (!conversation) return
    const waiting = pendingApprovals(app, companyId, 'tool_call').find(
      (each) => each.agentId === agentId && app.db.messages.get(each.messageId)?.conversationId === conversationId,
    )
    const request = { companyId, subject: { connectionId: null }, summary, requesterId: agentId, agentId }
    const approval = waiting ?? askApproval(app, 'tool_call', request)
    postApprovalCard(app, approval, conversation, { authorId: agentId, body: texts.draft })
  }
  return { activity: texts.activity, afterwards }
}

function reply(app: App, { agentId, messageId }: ApprovalRecord, body: string): void {
  const card = app.db.messages.get(messageId)
  const conversation = openTo(app, card?.conversationId, agentId)
  if (conversation && agentId) postMessage(app, conversation, { authorId: agentId, body, quotedMessageId: card?.id })
}

export const carryOut = job('approval.carry-out', 'approvals', (app, approval) => {
  if (!employeeOf(app, approval.companyId, approval.agentId)) return
  app.db.approvals.update(approval, { usedAt: now() })
  reply(app, approval, textsOf(app, approval.companyId).done)
  announceInbox(app, approval.companyId)
})

/** A step that the employee asked about: it is done after a yes, and dropped after a no. */
export function settleStep(app: App, approval: ApprovalRecord): void {
  if (approval.kind !== 'tool_call' && approval.kind !== 'manual') return
  if (approval.status === 'approved') later(app, carryOut, approval, 10 * SECOND)
  if (approval.status === 'rejected')
    reply(app, approval, textsOf(app, approval.companyId).sentBack(approval.decisionNote))
}

/** A turn that a budget has stopped is kept for as long as its request for more credits waits. */
export function holdTurn(app: App, turn: TurnRecord): void {
  const { employeeId, prompt, cause } = turn
  const approval = app.db.approvals.get(app.db.runs.get(turn.id)?.approvalId)
  const conversation = openTo(app, turn.conversationId, employeeId)
  if (!approval || !conversation) return
  // The decision may have come while the employee was still saying that it had stopped.
  if (approval.status === 'approved') wakeEmployee(app, conversation, { employeeId, prompt, cause })
  if (approval.status !== 'pending') return
  app.db.heldTurns.put({ ...turn, approvalId: approval.id })
  const body = textsOf(app, turn.companyId).waitsForCredits
  postApprovalCard(app, approval, conversation, { authorId: employeeId, body })
}

export function releaseTurns(app: App, { id, companyId, status }: ApprovalOf<'budget'>): void {
  const held = app.db.heldTurns.by('company', companyId).filter(({ approvalId }) => approvalId === id)
  app.db.heldTurns.remove(held)
  if (status !== 'approved') return
  for (const { conversationId, employeeId, prompt, cause } of held) {
    const conversation = openTo(app, conversationId, employeeId)
    if (conversation) wakeEmployee(app, conversation, { employeeId, prompt, cause })
  }
}
