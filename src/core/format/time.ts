import { getLocale } from '../i18n/locale'

export const MINUTE_MS = 60_000
export const HOUR_MS = 3_600_000
export const DAY_MS = 86_400_000

/** An ISO text, milliseconds since the epoch, or a date. */
export type Time = string | number | Date

/** `NaN` for a time that is missing or doesn't parse. */
export const toMilliseconds = (time: Time | null | undefined) => new Date(time ?? Number.NaN).getTime()

export const pad2 = (n: number) => String(n).padStart(2, '0')

const isPlainDay = (time: Time) => typeof time === 'string' && /^\d{4}-\d\d-\d\d$/.test(time)

/**
 * Dates follow the app's language, not the device's. Building a formatter costs far more than using it, and lists format
 * a time for every row.
 */
export function dateFormatter(options: Intl.DateTimeFormatOptions): (time: Time, locale?: string) => string {
  const byLocale = new Map<string, Intl.DateTimeFormat>()
  return (time, locale = getLocale()) => {
    // A bare day would be read as midnight in UTC, which west of Greenwich is the day before.
    const at = toMilliseconds(!options.timeZone && isPlainDay(time) ? `${time}T00:00` : time)
    if (Number.isNaN(at)) return ''
    const formatter = byLocale.get(locale) ?? new Intl.DateTimeFormat(locale, options)
    byLocale.set(locale, formatter)
    return formatter.format(at)
  }
}

export const formatClock = dateFormatter({ hour: '2-digit', minute: '2-digit', hourCycle: 'h23' })
/** The time of day with the locale's own clock, which may be the 12-hour one. */
export const formatTimeOfDay = dateFormatter({ hour: '2-digit', minute: '2-digit' })
export const formatShortDate = dateFormatter({ month: 'short', day: 'numeric' })
export const formatShortDateWithYear = dateFormatter({ month: 'short', day: 'numeric', year: 'numeric' })
export const formatDate = dateFormatter({ year: 'numeric', month: '2-digit', day: '2-digit' })
const MONTH_DAY_CLOCK = { month: 'numeric', day: 'numeric', hour: '2-digit', minute: '2-digit' } as const
export const formatMonthDayClock = dateFormatter(MONTH_DAY_CLOCK)
export const formatMoment = (time: Time, locale?: string) =>
  `${formatDate(time, locale)} ${formatClock(time, locale)}`.trim()

const shanghaiDateTime = dateFormatter({ ...MONTH_DAY_CLOCK, hourCycle: 'h23', timeZone: 'Asia/Shanghai' })
export const formatShanghaiDateTime = (time: Time | null | undefined, locale = 'zh-CN') =>
  time ? shanghaiDateTime(time, locale === 'en' ? 'en-US' : 'zh-CN') : ''

/** Local midnight, counted in calendar days: a day on which the clocks change is not 24 hours long. */
export function startOfLocalDay(time: Time, daysLater = 0): number {
  const date = new Date(time)
  return new Date(date.getFullYear(), date.getMonth(), date.getDate() + daysLater).getTime()
}
