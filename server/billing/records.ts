import type { BudgetInput } from '@/core/api/billing/budgets'
import type { MeteredKind, MeteredRule } from '@/core/api/billing/credits'
import type { Day, Iso } from '@/core/api/common'
import { Table } from '../store/table'
import { type OfCompany, ofCompany } from '../store/tables'

/** Whole numbers of 10⁻⁷ credits. */
export type Units = number

/** For whom and for what something was used. */
export interface Attribution {
  employeeId: string | null
  departmentId: string | null
  projectId: string | null
  workItemId: string | null
}

export interface Tokens {
  /** Without those that came from the cache. */
  input: number
  cachedInput: number
  output: number
}

export interface ModelCall {
  kind: 'model'
  purpose: string
  /** Calls that only decide whether an employee should wake are on the house. */
  category: 'agent_work' | 'collab_assist'
  model: string
  status: 'ok' | 'failed' | 'rate_limited'
  /** None when the engine reported none. */
  tokens: Tokens | null
  estimated?: boolean
  latencyMs: number
}

export interface MeteredUse {
  kind: MeteredKind
  measuredMs: number
  /** The part that the free interview minutes cover. */
  freeMs: number
  rule: MeteredRule
}

/** One line of the ledger. Its attribution stays as it was then, wherever the employee or the work has moved since. */
export type UsageRecord = OfCompany &
  Attribution &
  (ModelCall | MeteredUse) & {
    at: Iso
    runId: string | null
    payer: 'platform' | 'customer' | 'unknown'
    /** What the company was billed; none when nothing could be priced. */
    credits: Units | null
  }

export interface PackRecord extends OfCompany {
  kind: 'monthly' | 'topup' | 'adjustment'
  /** An adjustment can be negative. */
  credits: Units
  validFrom: Day
  /** The first day on which it no longer counts. */
  expiresAt: Day
  createdAt: Iso
  /** These four only for what an operator granted by hand. */
  grantedBy?: string
  requestId?: string
  contractRef?: string | null
  note?: string
}

/** Calls are paid in credits. Of the minutes that were granted before, only the receipts are kept. */
export interface MinuteGrantRecord extends OfCompany, Omit<PackRecord, 'kind' | 'credits'> {
  kind: 'booster' | 'adjustment' | 'test'
  minutes: number
}

export interface BudgetRecord extends OfCompany, Omit<BudgetInput, 'limitCredits'> {
  limit: Units
  createdAt: Iso
  /** `period` is the key of the period in which each counts. */
  increases: { period: string; credits: Units }[]
  alerts: { period: string; threshold: number; at: Iso }[]
}

export const tables = () => ({
  usage: new Table<UsageRecord, 'company' | 'run'>({
    company: (use) => use.companyId,
    run: (use) => use.runId ?? undefined,
  }),
  packs: ofCompany<PackRecord>(),
  minuteGrants: ofCompany<MinuteGrantRecord>(),
  budgets: ofCompany<BudgetRecord>(),
})
