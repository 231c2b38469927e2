import type { UsageRow } from '@/core/api/billing/credits'
import { beijingDateOf } from '@/core/rules/billing/beijing-days'
import { unitsToCredits } from '@/core/rules/billing/credits'
import type { UsageRecord } from './records'
import { sumOf } from './wallet'

const DIMENSIONS = {
  day: (use) => beijingDateOf(use.at),
  agent: (use) => use.employeeId,
  department: (use) => use.departmentId,
  project: (use) => use.projectId,
  workItem: (use) => use.workItemId,
  usageCategory: (use) => (use.kind === 'model' ? use.category : 'agent_work'),
  billingOwner: (use) => use.payer,
} satisfies Record<string, (use: UsageRecord) => string | null>

export type Dimension = keyof typeof DIMENSIONS

const hasFailed = (use: UsageRecord) => (use.kind === 'model' ? use.status !== 'ok' : use.rule === 'call_failed')
const isUnmeasured = (use: UsageRecord) => use.kind === 'model' && !use.tokens
const isEstimated = (use: UsageRecord) => use.kind === 'model' && use.estimated === true

function totalOf(uses: readonly UsageRecord[]): Omit<UsageRow, 'group'> {
  const count = (test: (use: UsageRecord) => boolean) => uses.filter(test).length
  const priced = uses.some(({ credits }) => credits !== null)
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

export function groupUsage(uses: readonly UsageRecord[], groupBy: readonly Dimension[]) {
  const groupOf = (use: UsageRecord) => Object.fromEntries(groupBy.map((name) => [name, DIMENSIONS[name](use)]))
  const groups = new Map<string, { group: Partial<Record<Dimension, string | null>>; uses: UsageRecord[] }>()
  for (const use of uses) {
    const group = groupOf(use)
    const key = JSON.stringify(group)
    if (!groups.has(key)) groups.set(key, { group, uses: [] })
    groups.get(key)?.uses.push(use)
  }
  return [...groups.values()]
}

/** One row for each combination that occurs; without a dimension, one for all. */
export const usageOf = (uses: readonly UsageRecord[], groupBy: readonly Dimension[] = []) =>
  groupUsage(uses, groupBy).map(({ group, uses }) => ({ group, ...totalOf(uses) }))
