import { isFiniteNumber } from '../values'

/** Seconds are named only below ten minutes. */
export function formatPhoneDuration(duration: unknown): string {
  if (!isFiniteNumber(duration)) return '—'
  const total = Math.max(0, Math.round(duration))
  const [hours, minutes, seconds] = [Math.floor(total / 3600), Math.floor(total / 60) % 60, total % 60]
  if (hours) return minutes ? `${hours} 小时 ${minutes} 分` : `${hours} 小时`
  if (!seconds || minutes >= 10) return `${minutes} 分`
  return minutes ? `${minutes} 分 ${seconds} 秒` : `${seconds} 秒`
}

export function formatCreditsLabel(credits: number | string | null | undefined): string {
  const whole = Math.round(Number(credits ?? 0))
  return `${Number.isFinite(whole) ? (whole || 0).toLocaleString('en-US') : '—'} 积分`
}
