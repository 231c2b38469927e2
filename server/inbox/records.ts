import type { Iso } from '@/core/api/common'
import type { Approval, ApprovalKind } from '@/core/api/inbox/approvals'
import type { Units } from '../billing/records'
import type { JobOffer } from '../employees/self-serve'
import { type OfCompany, ofCompany } from '../store/tables'

/** What waits for the decision: all that the kind's effect needs to carry it out. */
interface Subjects {
  /** `credits` is what was asked for and, once approved, what was granted. */
  budget: { budgetId: string; credits: Units }
  agent_use: null
  agent_hire: { computerId: string | null; offer: JobOffer; hiredId?: string }
  agent_move: { fromId: string; toId: string; migrate?: boolean }
  tool_call: { connectionId: string | null }
  manual: null
}

type Shown = Pick<
  Approval,
  'status' | 'summary' | 'adminOnly' | 'createdAt' | 'expiresAt' | 'decidedAt' | 'decisionNote'
>

export interface ApprovalOf<Kind extends ApprovalKind> extends OfCompany, Shown {
  kind: Kind
  subject: Subjects[Kind]
  requesterId: string | null
  agentId: string | null
  workItemId: string | null
  /** The message that carries its card. */
  messageId: string | null
  /** None when the system ended it. */
  deciderId: string | null
  /** When what was approved was done. */
  usedAt: Iso | null
}

export type ApprovalRecord = { [Kind in ApprovalKind]: ApprovalOf<Kind> }[ApprovalKind]

/** What one person has made of one to-do entry; the entries themselves are never stored. */
interface TodoMarkRecord extends OfCompany {
  state: 'read' | 'dismissed'
}

export const tables = () => ({
  approvals: ofCompany<ApprovalRecord>(),
  todoMarks: ofCompany<TodoMarkRecord>(),
})
