import type { Approval } from '@/core/api/inbox/approvals'
import { personOf } from '../company/participants'
import { Hook } from '../hooks'
import { isManager } from '../http/membership'
import { conflict, forbidden } from '../http/refusal'
import { type Call, inCompany, recordOf } from '../http/route'
import { hasPassed, newestFirst, now } from '../time'
import type { ApprovalRecord } from './records'

/** What happens when an approval of one kind is decided, either way. */
export const approvalEffects = new Hook<{
  kind: ApprovalRecord['kind']
  run(call: Call, approval: ApprovalRecord): void
}>()

export const isPending = ({ status, expiresAt }: ApprovalRecord) => status === 'pending' && !hasPassed(expiresAt)

/** Badges have no event of their own; they are counted again after this one. */
export function announceApprovals({ hub, company }: Call): void {
  hub.emit({ companyId: company.id }, { type: 'board.changed', kind: 'approval.changed', boardId: '' })
}

function toApproval(call: Call, record: ApprovalRecord): Approval {
  const { companyId, requesterId, agentId, deciderId, status, ...approval } = record
  const person = (id: string | null) => personOf(call, companyId, id) ?? null
  return {
    ...approval,
    status: status === 'pending' && !isPending(record) ? 'expired' : status,
    requester: person(requesterId),
    agent: person(agentId),
    decidedBy: person(deciderId),
    canDecide: isManager(call.member) && isPending(record),
    adminOnly: true,
    workItem: null,
    budget: null,
    connection: null,
    computerChoice: null,
    usedAt: null,
  }
}

function approvalsFor(call: Call): Approval[] {
  const visible = call.db.approvals
    .by('company', call.company.id)
    .filter(({ requesterId }) => isManager(call.member) || requesterId === call.user.id)
  return newestFirst(visible, ({ createdAt }) => createdAt).map((record) => toApproval(call, record))
}

const waitingFor = (call: Call) => approvalsFor(call).filter(({ canDecide }) => canDecide).length

function decide(call: Call, status: 'approved' | 'rejected', decisionNote: string | null): void {
  const approval = recordOf(call, call.db.approvals, 'Approval')
  if (!isManager(call.member)) throw forbidden('You may not decide this', 'approval_forbidden')
  if (approval.status !== 'pending') throw conflict('This is decided already', 'approval_not_pending')
  if (!isPending(approval)) throw conflict('This has expired', 'approval_expired')
  const decided = call.db.approvals.update(approval, {
    status,
    decisionNote,
    decidedAt: now(),
    deciderId: call.user.id,
  })
  for (const { kind, run } of approvalEffects.of(call)) if (kind === decided.kind) run(call, decided)
  announceApprovals(call)
}

export const approvalRoutes = [
  inCompany('GET /kovra/approvals', (call) => {
    const wanted = call.query('status') ?? 'all'
    const rows = approvalsFor(call).filter(
      ({ status }) => wanted === 'all' || (status === 'pending') === (wanted === 'pending'),
    )
    return { rows: rows.slice(0, Number(call.query('limit')) || undefined), pending: waitingFor(call) }
  }),
  inCompany('POST /kovra/approvals/:id/approve', (call) => decide(call, 'approved', call.body.optionalText('note'))),
  inCompany('POST /kovra/approvals/:id/reject', (call) => decide(call, 'rejected', call.body.optionalText('reason'))),

  inCompany('GET /kovra/todo/count', (call) => {
    const offline = call.db.computers
      .by('company', call.company.id)
      .filter(({ status, revokedAt }) => status === 'offline' && !revokedAt)
    return { badge: waitingFor(call) + (isManager(call.member) ? offline.length : 0) }
  }),
]
