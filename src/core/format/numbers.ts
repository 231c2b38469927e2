import { clamp, isFiniteNumber } from '../rules/values'

type MaybeNumber = number | null | undefined

export function progressPercent(progress: { done: number; total: number } | null | undefined): number | null {
  if (!progress || progress.total <= 0) return null
  return clamp(Math.round((progress.done / progress.total) * 100), 0, 100)
}

export const formatOneDecimal = (value: MaybeNumber) =>
  isFiniteNumber(value) ? String(Math.round(value * 10) / 10) : '—'

export function formatCompactNumber(value: MaybeNumber, locale: string): string {
  if (!isFiniteNumber(value)) return '—'
  if (Math.abs(value) >= 1_000_000) return `${formatOneDecimal(value / 1_000_000)}M`
  if (Math.abs(value) >= 100_000) return `${Math.round(value / 1000)}K`
  return value.toLocaleString(locale)
}

/** The smaller the amount, the more decimals it keeps. */
export function formatAmount(value: MaybeNumber | string, locale: string): string | null {
  const amount = typeof value === 'string' && value.trim() ? Number(value) : value
  if (!isFiniteNumber(amount)) return null
  const size = Math.abs(amount)
  return amount.toLocaleString(locale, { maximumFractionDigits: size >= 100 ? 0 : size >= 1 ? 1 : 2 })
}
