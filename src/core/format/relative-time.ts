// Every way of saying how far a time is from now. They round differently on purpose.
import { type BaseTranslate, type Translate, translate } from '../i18n'
import {
  DAY_MS,
  formatClock,
  formatDate,
  formatShortDate,
  formatShortDateWithYear,
  formatTimeOfDay,
  HOUR_MS,
  MINUTE_MS,
  startOfLocalDay,
  type Time,
  toMilliseconds,
} from './time'

type MaybeTime = Time | null | undefined

const WEEK_MS = 7 * DAY_MS
const whole = (span: number, unit: number) => Math.floor(span / unit)

export function formatRelativeTime(time: MaybeTime, now: number, t: Translate, locale: string): string {
  const at = toMilliseconds(time)
  if (Number.isNaN(at)) return ''
  const age = now - at
  if (age < MINUTE_MS) return t('time.justNow')
  if (age < HOUR_MS) return t('time.minutesAgo', { n: whole(age, MINUTE_MS) })
  if (at >= startOfLocalDay(now)) return t('time.hoursAgo', { n: whole(age, HOUR_MS) })
  if (at >= startOfLocalDay(now, -1)) return t('time.yesterday', { time: formatClock(at, locale) })
  if (age < WEEK_MS) return t('time.daysAgo', { n: Math.max(1, whole(age, DAY_MS)) })
  return formatDate(at, locale)
}

export function formatRelativeTimeAhead(time: MaybeTime, now: number, t: Translate, locale: string): string {
  const wait = toMilliseconds(time) - now
  if (!(wait > 0)) return formatRelativeTime(time, now, t, locale)
  if (wait < HOUR_MS) return t('time.inMinutes', { n: Math.ceil(wait / MINUTE_MS) })
  if (wait < DAY_MS) return t('time.inHours', { n: whole(wait, HOUR_MS) })
  return t('time.inDays', { n: whole(wait, DAY_MS) })
}

/** "3h ago" or "in 2d", to the nearest unit. */
export function formatRelativeDistance(time: Time): string {
  const offset = toMilliseconds(time) - Date.now()
  if (Number.isNaN(offset)) return ''
  const side = offset < 0 ? 'rel.ago' : 'rel.in'
  const distance = Math.abs(offset)
  const rounded = (unit: number) => ({ n: Math.max(1, Math.round(distance / unit)) })
  if (distance < HOUR_MS) return translate(`${side}Minutes`, rounded(MINUTE_MS))
  if (distance < DAY_MS) return translate(`${side}Hours`, rounded(HOUR_MS))
  if (distance < WEEK_MS) return translate(`${side}Days`, rounded(DAY_MS))
  return translate(`${side}Weeks`, rounded(WEEK_MS))
}

export function formatAgoEnglish(time: Time): string {
  const age = Date.now() - toMilliseconds(time)
  if (Number.isNaN(age)) return 'recently'
  if (age < MINUTE_MS) return 'just now'
  if (age < HOUR_MS) return `${whole(age, MINUTE_MS)}m ago`
  if (age < DAY_MS) return `${whole(age, HOUR_MS)}h ago`
  return formatDate(time, 'en')
}

/** "5m" or "5分钟". */
export const formatUnits = (count: number, unit: 'minute' | 'hour' | 'day', locale: string) =>
  count.toLocaleString(locale, { style: 'unit', unit, unitDisplay: 'narrow' })

/** The few characters at the end of a list row. */
export function formatListTime(time: Time, locale: string): string {
  const age = Date.now() - toMilliseconds(time)
  if (age < MINUTE_MS) return locale === 'en' ? 'now' : translate('time.justNow')
  if (age < HOUR_MS) return formatUnits(whole(age, MINUTE_MS), 'minute', locale)
  return age < DAY_MS ? formatTimeOfDay(time, locale) : formatShortDate(time, locale)
}

export function formatTimeLeft(time: MaybeTime, locale = 'en'): string | null {
  const left = toMilliseconds(time) - Date.now()
  if (Number.isNaN(left)) return null
  if (left <= 0) return 'expired'
  if (left < MINUTE_MS) return `< ${formatUnits(1, 'minute', locale)}`
  if (left < HOUR_MS) return formatUnits(whole(left, MINUTE_MS), 'minute', locale)
  if (left < DAY_MS) return formatUnits(whole(left, HOUR_MS), 'hour', locale)
  return formatUnits(whole(left, DAY_MS), 'day', locale)
}

export const shortDateOrRecently = (time: Time, t: BaseTranslate) => formatShortDateWithYear(time) || t('peek.recently')
