import type { LlmTrendBucket, LlmUsageCounts, Priced } from '@/core/api/platform/llm-usage'
import type { BaseTranslate } from '@/core/i18n'
import { sumOf } from '@/core/rules/lists'

export type Unit = 'tokens' | 'cny'
type Input = Pick<LlmUsageCounts, 'inputTokens' | 'cachedInputTokens'>

export const allInput = (row: Input) => row.inputTokens + row.cachedInputTokens
export const totalTokens = (row: Input & Pick<LlmUsageCounts, 'outputTokens' | 'reasoningTokens'>) =>
  allInput(row) + row.outputTokens + (row.reasoningTokens ?? 0)
export const amountOf = (row: LlmUsageCounts, unit: Unit) => (unit === 'cny' ? row.costCny : totalTokens(row))

/** `null` without any input, which is not a rate of zero. */
export const hitRateOf = (rows: readonly Input[]) =>
  sumOf(rows, allInput) ? sumOf(rows, (row) => row.cachedInputTokens) / sumOf(rows, allInput) : null

/** Such spend is what the tokens would cost on a metered API; the real bill is a subscription. */
export const isByoaSource = (source: string) => source.startsWith('byoa-')

export function formatCny(amount: number, decimals = amount < 1 ? 4 : 2): string {
  if (!Number.isFinite(amount)) return '¥0'
  if (Math.abs(amount) >= 1e8) return `¥${(amount / 1e8).toFixed(2)}亿`
  return Math.abs(amount) >= 1e4 ? `¥${(amount / 1e4).toFixed(2)}万` : `¥${amount.toFixed(decimals)}`
}

export function formatCostWithPending(
  amount: number,
  { pricedCalls, unpricedCalls }: Priced,
  t: BaseTranslate,
  decimals?: number,
): string {
  if (!unpricedCalls) return formatCny(amount, decimals)
  return pricedCalls === 0
    ? t('adminobs.pendingPrice')
    : t('adminobs.knownSubtotal', { amount: formatCny(amount, decimals) })
}

export function formatTokens(count: number): string {
  if (!Number.isFinite(count)) return '0'
  if (Math.abs(count) >= 1e9) return `${(count / 1e9).toFixed(2)}B`
  if (Math.abs(count) >= 1e6) return `${(count / 1e6).toFixed(2)}M`
  return Math.abs(count) >= 1000 ? `${(count / 1000).toFixed(1)}K` : String(Math.round(count))
}

export const formatCount = (count: number) => count.toLocaleString('en-US')
export const formatRate = (ratio: number | null, decimals = 1) =>
  ratio === null ? '—' : `${(ratio * 100).toFixed(decimals)}%`

export const formatAmountOf = (row: LlmUsageCounts, unit: Unit, t: BaseTranslate) =>
  unit === 'cny' ? formatCostWithPending(row.costCny, row, t) : formatTokens(totalTokens(row))

export function cacheTone(rate: number | null) {
  if (rate === null) return undefined
  return rate >= 0.7 ? 'blue' : rate >= 0.3 ? 'amber' : 'red'
}

export const cacheToneClass = (rate: number | null) =>
  ({ blue: 'kv-cache-good', amber: 'kv-text-amber', red: 'kv-text-red', none: undefined })[cacheTone(rate) ?? 'none']

/** In the order in which each purpose first appears. */
export const byPurpose = <Row extends { purpose: string }>(rows: readonly Row[]) =>
  [...new Set(rows.map(({ purpose }) => purpose))].map((purpose) => ({
    purpose,
    rows: rows.filter((row) => row.purpose === purpose),
  }))

export const daysOf = (trend: readonly LlmTrendBucket[]) => [...new Set(trend.map(({ day }) => day))].sort()

/** The largest first. In money, what has no price yet is left out rather than drawn as nothing. */
export function trendSeries(trend: readonly LlmTrendBucket[], unit: Unit) {
  const days = daysOf(trend)
  const value = (bucket: LlmTrendBucket) => (unit === 'cny' ? bucket.costCny : allInput(bucket))
  return byPurpose(
    trend.filter(({ pricedCalls, unpricedCalls }) => unit === 'tokens' || pricedCalls !== 0 || !unpricedCalls),
  )
    .map(({ purpose, rows }) => ({
      purpose,
      total: sumOf(rows, value),
      values: days.map((day) =>
        sumOf(
          rows.filter((row) => row.day === day),
          value,
        ),
      ),
    }))
    .sort((a, b) => b.total - a.total)
}
