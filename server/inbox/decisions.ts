import type { Approval, ApprovalList } from '@/core/api/inbox/approvals'
import { creditsToUnits } from '@/core/rules/billing/credits'
import { conflict, forbidden, found, invalid } from '../http/refusal'
import { type Call, inCompany, recordOf } from '../http/route'
import { approvalsFor, grantCapOf } from './approval-views'
import { endApproval, isPending, mayDecide } from './approvals'
import type { ApprovalOf, ApprovalRecord } from './records'

function decidable(call: Call): ApprovalRecord {
  const approval = recordOf(call, call.db.approvals, 'Approval')
  if (!mayDecide(call, call.member, approval)) throw forbidden('You may not decide this', 'approval_forbidden')
  if (isPending(approval)) return approval
  const ranOut = approval.status === 'pending' || approval.status === 'expired'
  throw ranOut
    ? conflict('This has expired', 'approval_expired')
    : conflict('This is decided already', 'approval_not_pending')
}

/** Without an amount it is what was asked for, as far as the caller may grant it. */
function grantedCredits(call: Call, approval: ApprovalOf<'budget'>): number {
  const cap = grantCapOf(call, approval) ?? Infinity
  const text = call.body.optionalText('credits')
  if (!text) return Math.min(approval.subject.credits, cap)
  const credits = Number(creditsToUnits(text))
  if (credits <= 0 || !Number.isSafeInteger(credits)) throw invalid('That is no amount of credits', 'invalid_budget')
  if (credits > cap) throw forbidden('That is more than the budget’s own limit', 'budget_increase_too_large')
  return credits
}

export const approvalRoutes = [
  inCompany('GET /kovra/approvals', (call): ApprovalList => {
    const wanted = call.query('status') ?? 'all'
    const all = approvalsFor(call)
    const rows = all.filter(({ status }) => wanted === 'all' || (status === 'pending') === (wanted === 'pending'))
    return {
      rows: rows.slice(0, Number(call.query('limit')) || undefined),
      pending: all.filter(({ canDecide }) => canDecide).length,
    }
  }),

  inCompany(
    'GET /kovra/approvals/:id',
    (call): Approval =>
      found(
        approvalsFor(call).find(({ id }) => id === call.param('id')),
        'Approval',
      ),
  ),

  inCompany('POST /kovra/approvals/:id/approve', (call) => {
    const approval = decidable(call)
    if (approval.kind === 'budget') {
      call.db.approvals.put({ ...approval, subject: { ...approval.subject, credits: grantedCredits(call, approval) } })
    }
    endApproval(call, approval, 'approved', { deciderId: call.user.id, decisionNote: call.body.optionalText('note') })
  }),

  inCompany('POST /kovra/approvals/:id/reject', (call) => {
    const approval = decidable(call)
    endApproval(call, approval, 'rejected', { deciderId: call.user.id, decisionNote: call.body.optionalText('reason') })
  }),
]
