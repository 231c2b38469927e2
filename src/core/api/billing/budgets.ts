import type { Day, Decimal, Open } from '../common'
import { del, get, patch, path, postOnce } from '../request'

export type BudgetScopeType = 'company' | 'department' | 'project' | 'agent' | 'work_item'
export type BudgetStatus = 'ok' | 'near' | 'exceeded'

export interface BudgetTerms {
  limitCredits: Decimal
  /** The percentages at which to alert. */
  thresholds: number[]
  onExceed: 'block' | 'approval'
  enabled: boolean
}

export interface BudgetInput extends BudgetTerms {
  scopeType: BudgetScopeType
  scopeId: string | null
}

export interface Budget extends BudgetInput {
  id: string
  label: string
  scopeName: string | null
  scopeMissing: boolean
  status: BudgetStatus
  percent: number | null
  usedCredits: Decimal
  effectiveLimitCredits: Decimal
  remainingCredits: Decimal
  increaseCredits: Decimal
  alerted: number[]
  /** `end` is exclusive. */
  period: { key: Open<'lifetime'>; start: Day; end: Day }
  pendingApprovalId: string | null
}

export const budgets = () =>
  get<{ budgets: Budget[]; canManage: boolean; approvalAvailable: boolean }>('/kovra/budgets')
export const createBudget = (budget: BudgetInput) => postOnce('/kovra/budgets', budget)
export const updateBudget = (id: string, changes: Partial<BudgetTerms>) => patch(path`/kovra/budgets/${id}`, changes)
export const deleteBudget = (id: string) => del(path`/kovra/budgets/${id}`)
