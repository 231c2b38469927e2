import type { Approval } from '@/core/api/inbox/approvals'
import { type OfCompany, ofCompany } from '../store/tables'

export interface ApprovalRecord
  extends OfCompany,
    Pick<Approval, 'kind' | 'status' | 'summary' | 'createdAt' | 'expiresAt' | 'decidedAt' | 'decisionNote'> {
  requesterId: string
  agentId: string
  deciderId: string | null
}

export const tables = () => ({
  approvals: ofCompany<ApprovalRecord>(),
})

declare module '../store/tables' {
  interface Tables extends ReturnType<typeof tables> {}
}
