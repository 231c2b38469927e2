import { addDays, beijingDate, beijingMidnight } from '@/core/rules/billing/beijing-days'
import { UNITS_PER_CREDIT } from '@/core/rules/billing/credits'
import type { App } from '../app'
import { employeesOf } from '../company/participants'
import { billingOwnerOf } from '../company/seats'
import { budgets, companies, people } from '../seed/handles'
import type { Examples } from '../seed/layers'
import { at } from '../seed/moment'
import { DAY, fromNow, HOUR } from '../time'
import { addMinuteGrant } from './grants'
import { charge } from './ledger'
import { priceOf } from './prices'
import type { BudgetRecord, ModelCall } from './records'
import { addPack, balanceOf, grantMonthlyPack, grantMonthlyPacks } from './wallet'

function grantByHand(app: App, companyId: string, credits: number, daysAgo: number, days: number, note: string): void {
  const validFrom = beijingDate(-daysAgo)
  addPack(app, {
    companyId,
    kind: credits > 0 ? 'topup' : 'adjustment',
    credits: credits * UNITS_PER_CREDIT,
    validFrom,
    expiresAt: addDays(validFrom, days),
    createdAt: beijingMidnight(validFrom),
    grantedBy: people.operator.id,
    requestId: `example-${companyId}-${daysAgo}`,
    note,
  })
}

const BUDGETS: [
  id: string,
  BudgetRecord['scopeType'],
  scopeId: string | null,
  limit: number,
  BudgetRecord['onExceed'],
][] = [
  [budgets.ok, 'company', null, 400_000, 'block'],
  [budgets.near, 'department', 'dept-kilns', 1900, 'approval'],
  [budgets.exceeded, 'project', 'p-kiln', 1500, 'approval'],
]

function base(app: App): void {
  grantMonthlyPacks(app)
  grantByHand(app, companies.banshan, 2000, 7, 90, '试用额度')
  for (const [id, scopeType, scopeId, credits, onExceed] of BUDGETS) {
    const terms = { limit: credits * UNITS_PER_CREDIT, thresholds: [80, 100], onExceed, enabled: true }
    const made = { companyId: companies.songjian, createdAt: at('30d 10:00'), increases: [], alerts: [] }
    app.db.budgets.put({ id, scopeType, scopeId, ...terms, ...made })
  }
}

/** All of them lapse before this period, so that they change no balance. */
function history(app: App): void {
  for (const companyId of [companies.songjian, companies.harbor]) {
    for (let daysAgo = 90; daysAgo >= 8; daysAgo--) grantMonthlyPack(app, companyId, beijingDate(-daysAgo))
  }
  grantByHand(app, companies.songjian, 50_000, 70, 45, '年礼旺季加购')
  grantByHand(app, companies.songjian, -1200, 40, 15, '冲回重复发放的补偿')
  grantByHand(app, companies.harbor, 10_000, 50, 30, 'Welcome credits')
  addMinuteGrant(app, {
    companyId: companies.songjian,
    kind: 'booster',
    minutes: 600,
    validFrom: beijingDate(-85),
    expiresAt: beijingDate(-55),
    createdAt: at('85d 10:30'),
    grantedBy: people.operator.id,
    requestId: 'example-minutes',
    note: '回访专线试用',
  })
}

const LARGEST_CALL = 1200 * UNITS_PER_CREDIT

const report = (output: number): ModelCall => ({
  kind: 'model',
  purpose: 'agent-turn',
  category: 'agent_work',
  model: 'kovra-max',
  status: 'ok',
  tokens: { input: 4000, cachedInput: 6000, output },
  latencyMs: 20_000 + output * 2,
})

/** Long reports over the last days, until only this share of the company's credits is left. */
function spendDownTo(app: App, companyId: string, share: number): void {
  const { granted, balance } = balanceOf(app, companyId)
  const excess = balance - granted * share
  const count = Math.ceil(excess / LARGEST_CALL)
  const staff = employeesOf(app, companyId)
  const purpose = staff.length > 0 ? 'agent-turn' : 'knowledge-llm'
  const [least, withOneToken] = [priceOf(report(0)) ?? 0, priceOf(report(1)) ?? 0]
  const call = report(Math.ceil((excess / count - least) / (withOneToken - least)))
  for (let index = count; index > 0; index--) {
    const employeeId = staff[index % staff.length]?.id
    const work = app.db.workItems.all().find(({ ownerId }) => ownerId === employeeId)
    const spender = { companyId, employeeId, projectId: work?.projectId, workItemId: work?.id }
    charge(app, { ...spender, at: fromNow(-HOUR - (index / count) * 5 * DAY), ...call, purpose })
  }
}

/** Calls that have no amount in credits, each kind on a day of its own, and one that no employee made. */
function addOddCalls(app: App, companyId: string): void {
  const staff = employeesOf(app, companyId)
  const paidBy = (payer: string) => staff.find((employee) => billingOwnerOf(employee) === payer)?.id
  const calls: (Partial<ModelCall> & { employeeId?: string })[] = [
    { employeeId: paidBy('platform'), model: 'kovra-next' },
    { employeeId: paidBy('platform'), tokens: null },
    { employeeId: paidBy('unknown') },
    { purpose: 'knowledge-llm' },
  ]
  for (const [daysAgo, odd] of calls.entries())
    charge(app, { companyId, at: fromNow(-HOUR - daysAgo * DAY), ...report(1200), ...odd })
}

function harbor({ db }: App): void {
  const terms = {
    limit: 250_000 * UNITS_PER_CREDIT,
    thresholds: [50, 80, 100],
    onExceed: 'approval' as const,
    enabled: true,
  }
  const made = { companyId: companies.harbor, createdAt: at('20d 9:30'), increases: [], alerts: [] }
  db.budgets.put({ id: 'budget-harbor', scopeType: 'company', scopeId: null, ...terms, ...made })
}

export const examples: Examples = {
  base,
  harbor,
  history,
  crowd(app) {
    grantMonthlyPacks(app)
    addOddCalls(app, companies.lab)
    spendDownTo(app, companies.lowOnCredits, 0.1)
    spendDownTo(app, companies.outOfCredits, -0.002)
  },
  last(app) {
    spendDownTo(app, companies.harbor, 0.15)
    spendDownTo(app, companies.banshan, 0)
  },
}
