import type { UsageRow } from '@/core/api/billing/credits'
import type { Day } from '@/core/api/common'
import { beijingDateOf, isDay } from '@/core/rules/billing/beijing-days'
import { CREDITS_PER_YUAN, unitsToCredits } from '@/core/rules/billing/credits'
import { sumOf } from '@/core/rules/lists'
import type { App } from '../app'
import { invalid } from '../http/refusal'
import type { ModelCall, Units, UsageRecord } from './records'

const DIMENSIONS = {
  day: (use) => beijingDateOf(use.at),
  agent: (use) => use.employeeId,
  department: (use) => use.departmentId,
  project: (use) => use.projectId,
  workItem: (use) => use.workItemId,
  usageCategory: (use) => (use.kind === 'model' ? use.category : 'agent_work'),
  billingOwner: (use) => use.payer,
} satisfies Record<string, (use: UsageRecord) => string | null>

type Dimension = keyof typeof DIMENSIONS

const hasFailed = (use: UsageRecord) => (use.kind === 'model' ? use.status !== 'ok' : use.rule === 'call_failed')
const isUnmeasured = (use: UsageRecord) => use.kind === 'model' && !use.tokens
const isEstimated = (use: UsageRecord) => use.kind === 'model' && use.estimated === true

function totalOf(uses: readonly UsageRecord[]): Omit<UsageRow, 'group'> {
  const count = (test: (use: UsageRecord) => boolean) => uses.filter(test).length
  // While its payer is unknown a call is booked at nothing, which is not what it cost.
  const priced = uses.some(({ credits, payer }) => credits !== null && payer !== 'unknown')
  return {
    calls: uses.length,
    failedCalls: count(hasFailed),
    measuredCalls: count((use) => !isUnmeasured(use) && !isEstimated(use)),
    estimatedCalls: count(isEstimated),
    unmeasuredCalls: count(isUnmeasured),
    unpricedCalls: count(({ credits }) => credits === null),
    payerUnknownCalls: count(({ payer }) => payer === 'unknown'),
    billableCredits: priced ? unitsToCredits(sumOf(uses, ({ credits }) => credits)) : null,
    currency: priced ? 'CNY' : null,
    priced,
  }
}

/** What is billed by the minute has a report of its own. */
export function modelCallsIn({ db }: App, companyId: string, from?: Day, to?: Day) {
  if (!isDay(from) || !isDay(to)) throw invalid('from and to must be days')
  return db.usage.by('company', companyId).filter((use): use is UsageRecord & ModelCall => {
    const day = beijingDateOf(use.at)
    return use.kind === 'model' && from <= day && day <= to
  })
}

export const unitsToYuan = (units: Units) => unitsToCredits(Math.round(units / CREDITS_PER_YUAN))

/** Keys are compared by value. */
export function groupsOf<Item, Key>(all: readonly Item[], keyOf: (item: Item) => Key) {
  const groups = new Map<string, { key: Key; items: Item[] }>()
  for (const item of all) {
    const key = keyOf(item)
    const name = JSON.stringify(key)
    if (!groups.has(name)) groups.set(name, { key, items: [] })
    groups.get(name)?.items.push(item)
  }
  return [...groups.values()]
}

export function groupUsage(uses: readonly UsageRecord[], groupBy: readonly Dimension[]) {
  const groupOf = (use: UsageRecord): Partial<Record<Dimension, string | null>> =>
    Object.fromEntries(groupBy.map((name) => [name, DIMENSIONS[name](use)]))
  return groupsOf(uses, groupOf).map(({ key, items }) => ({ group: key, uses: items }))
}

/** One row for each combination that occurs; without a dimension, one for all. */
export const usageOf = (uses: readonly UsageRecord[], groupBy: readonly Dimension[] = []) =>
  groupUsage(uses, groupBy).map(({ group, uses }) => ({ group, ...totalOf(uses) }))
