import type { Translate } from '../i18n'
import { isFiniteNumber } from '../rules/values'
import { formatOneDecimal } from './numbers'
import { pad2 } from './time'

export function formatDurationSeconds(seconds: number | null | undefined, t: Translate): string | null {
  if (!isFiniteNumber(seconds)) return null
  if (seconds < 90) return t('time.seconds', { n: Math.round(seconds) })
  if (seconds < 90 * 60) return t('time.minutes', { n: Math.round(seconds / 60) })
  return t('time.hours', { n: formatOneDecimal(seconds / 3600) })
}

const wholeSeconds = (seconds: number) => Math.max(0, Math.floor(seconds) || 0)

/** "01:05", or "1:02:05" from one hour on: an offset into a recording. */
export function formatClockSeconds(seconds: number): string {
  const total = wholeSeconds(seconds)
  const hours = Math.floor(total / 3600)
  return `${hours ? `${hours}:` : ''}${pad2(Math.floor(total / 60) % 60)}:${pad2(total % 60)}`
}

/** "1:05", or "1:02:05" from one hour on. */
export const formatCallDuration = (milliseconds: number) => formatClockSeconds(milliseconds / 1000).replace(/^0/, '')

/** "59s", then "1:00". */
export function formatCountdown(seconds: number): string {
  const total = wholeSeconds(seconds)
  return total < 60 ? `${total}s` : `${Math.floor(total / 60)}:${pad2(total % 60)}`
}
