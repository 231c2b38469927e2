import type { UsageDimension, UsageRow } from '../../api/billing/credits'
import type { Day } from '../../api/common'
import { addDays, beijingDateOf, daysBetween } from './beijing-days'

export interface UsageTotals {
  calls: number
  failed: number
  measured: number
  estimated: number
  unmeasured: number
  unpriced: number
  payerUnknown: number
  /** None until some row has carried an amount. */
  credits: number | null
  /** Of the rows that have a price, but not in credits. */
  otherCurrencies: string[]
}

export interface UsageBucket {
  key: string | null
  totals: UsageTotals
}

export const emptyUsageTotals = (): UsageTotals => ({
  calls: 0,
  failed: 0,
  measured: 0,
  estimated: 0,
  unmeasured: 0,
  unpriced: 0,
  payerUnknown: 0,
  credits: null,
  otherCurrencies: [],
})

function addUsageRow(totals: UsageTotals, row: UsageRow): UsageTotals {
  totals.calls += row.calls
  totals.failed += row.failedCalls
  totals.measured += row.measuredCalls
  totals.estimated += row.estimatedCalls
  totals.unmeasured += row.unmeasuredCalls
  totals.unpriced += row.unpricedCalls
  totals.payerUnknown += row.payerUnknownCalls
  const { billableCredits, currency, priced } = row
  if (billableCredits) {
    const credits = Number(billableCredits)
    if (Number.isFinite(credits)) totals.credits = (totals.credits ?? 0) + credits
  } else if (currency && priced && !totals.otherCurrencies.includes(currency)) totals.otherCurrencies.push(currency)
  return totals
}

export const sumUsageTotals = (rows: readonly UsageRow[]) => rows.reduce(addUsageRow, emptyUsageTotals())

/** The dearest first. */
export function groupUsageBy(rows: readonly UsageRow[], dimension: UsageDimension): UsageBucket[] {
  const buckets = new Map<string | null, UsageTotals>()
  for (const row of rows) {
    const key = row.group[dimension] ?? null
    buckets.set(key, addUsageRow(buckets.get(key) ?? emptyUsageTotals(), row))
  }
  return [...buckets]
    .map(([key, totals]) => ({ key, totals }))
    .sort(({ totals: a }, { totals: b }) => (b.credits ?? -1) - (a.credits ?? -1) || b.calls - a.calls)
}

export const usageDay = (date: Date | number | string, daysBefore = 0) => addDays(beijingDateOf(date), -daysBefore)

const MAX_RANGE_DAYS = 400

export const usageDayRange = (from: Day, to: Day): Day[] =>
  Array.from({ length: Math.min(MAX_RANGE_DAYS, daysBetween(from, to) + 1) }, (_, index) => addDays(from, index))

const DRILL_DIMENSIONS = ['department', 'project', 'agent', 'workItem'] as const

export const usageDrillPath = (dimension: string) =>
  DRILL_DIMENSIONS.slice(Math.max(0, (DRILL_DIMENSIONS as readonly string[]).indexOf(dimension)))
