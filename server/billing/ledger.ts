import type { Iso } from '@/core/api/common'
import type { App } from '../app'
import { flagsOf } from '../company/flags'
import { billingOwnerOf } from '../company/seats'
import { newId } from '../ids'
import { now } from '../time'
import { budgetsOver, standingOf, tellThresholds } from './budgets'
import { priceOf } from './prices'
import type { Attribution, BudgetRecord, MeteredUse, ModelCall, Units, UsageRecord } from './records'
import { grantMonthlyPack, isExhausted } from './wallet'

/** Who uses something. The department is the employee's of this moment. */
interface Spender extends Partial<Omit<Attribution, 'departmentId'>> {
  companyId: string
}

export type Block = { kind: 'wallet-exhausted' } | { kind: 'budget-exceeded'; budget: BudgetRecord }

export function attributionOf({ db }: App, { employeeId, projectId, workItemId }: Spender): Attribution {
  return {
    employeeId: employeeId ?? null,
    departmentId: db.employees.get(employeeId)?.departmentId ?? null,
    projectId: projectId ?? null,
    workItemId: workItemId ?? null,
  }
}

/** Whether the company's live calls and recordings cost it anything. */
export const billsMinutes = (app: App, companyId: string) => flagsOf(app, companyId).kovra_live_call_billing

/** Minutes are always the platform's to bill; a model may be the customer's own. */
function payerOf({ db }: App, { kind, employeeId }: Spender & Pick<UsageRecord, 'kind'>): UsageRecord['payer'] {
  const employee = kind === 'model' && db.employees.get(employeeId)
  return employee ? billingOwnerOf(employee) : 'platform'
}

function billOf(use: ModelCall | MeteredUse, payer: UsageRecord['payer']): Units | null {
  const billable = use.kind === 'model' ? use.status === 'ok' && use.category === 'agent_work' : use.rule === 'billed'
  return billable && payer === 'platform' ? priceOf(use) : 0
}

/** The only writer of the ledger. What has been used is booked even where it overdraws; `blockOf` stops the next. */
export function charge(app: App, use: Spender & (ModelCall | MeteredUse) & { runId?: string; at?: Iso }): UsageRecord {
  const { companyId, runId = null, at = now() } = use
  const attribution = attributionOf(app, use)
  const payer = payerOf(app, use)
  const credits = billOf(use, payer)
  const record = app.db.usage.put({ ...use, ...attribution, id: newId('use-'), at, runId, payer, credits })
  if (credits) for (const budget of budgetsOver(app, companyId, attribution)) tellThresholds(app, budget, at)
  return record
}

/** What stands in the way of this use, if anything. Budgets hold model calls only. */
export function blockOf(app: App, use: Spender & Pick<UsageRecord, 'kind'>): Block | null {
  if (payerOf(app, use) !== 'platform') return null
  // The clock may not have seen the billing day yet.
  grantMonthlyPack(app, use.companyId)
  if (isExhausted(app, use.companyId)) return { kind: 'wallet-exhausted' }
  if (use.kind !== 'model') return null
  const exceeded = budgetsOver(app, use.companyId, attributionOf(app, use)).filter(
    (budget) => standingOf(app, budget).exceeded,
  )
  // Nobody is asked for more credits while another budget would stop the work all the same.
  const budget = exceeded.find(({ onExceed }) => onExceed === 'block') ?? exceeded[0]
  return budget ? { kind: 'budget-exceeded', budget } : null
}
