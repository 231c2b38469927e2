import type { Decimal, Iso, NameOnly, Rows, Titled } from '../common'
import type { Person } from '../company/participants'
import { buildQuery, get, path, post } from '../request'

export type ApprovalKind = 'tool_call' | 'budget' | 'agent_use' | 'agent_hire' | 'agent_move' | 'manual'
export type ApprovalStatus = 'pending' | 'approved' | 'rejected' | 'expired' | 'cancelled'
export type ApprovalDecision = 'approve' | 'reject'

/** `hidden`: the person may not open it. */
export interface WorkItemRef extends Titled {
  hidden: boolean
}

export interface Approval {
  id: string
  kind: ApprovalKind
  status: ApprovalStatus
  summary: string
  requester: Person | null
  agent: Person | null
  workItem: WorkItemRef | null
  budget: { credits: Decimal; grantCap: Decimal | null } | null
  connection: NameOnly | null
  computerChoice: { computer?: NameOnly; agent?: NameOnly; from?: NameOnly; to?: NameOnly; migrate?: boolean } | null
  canDecide: boolean
  adminOnly: boolean
  decidedBy: NameOnly | null
  decidedAt: Iso | null
  decisionNote: string | null
  usedAt: Iso | null
  expiresAt: Iso
  createdAt: Iso
}

export interface ApprovalCard extends Approval {
  askedBy: NameOnly | null
  requiresFullReview: boolean
  supersededBy: string | null
  hired: NameOnly | null
  conversationId: string
  messageId: string
}

/** `pending` counts all that wait for the person, whatever the limit. */
export type ApprovalList = Rows<Approval> & { pending: number }

export const approvals = (status: 'pending' | 'decided' | 'all' = 'pending', limit = 50) =>
  get<ApprovalList>(`/kovra/approvals${buildQuery({ status, limit })}`)
export const approval = (id: string) => get<Approval>(path`/kovra/approvals/${id}`)
export const approvalCard = (id: string, messageId?: string) =>
  get<ApprovalCard>(path`/kovra/approvals/${id}/card` + buildQuery({ messageId }))
export const decideApproval = (
  id: string,
  decision: ApprovalDecision,
  text?: string,
  credits?: Decimal,
  source?: 'page' | 'card',
) =>
  post(
    path`/kovra/approvals/${id}/${decision}`,
    decision === 'reject'
      ? { reason: text || undefined, source }
      : { note: text || undefined, credits: credits || undefined, source },
  )
