import type { RecurrenceRule } from '../../api/work/calendar'
import type { BaseTranslate } from '../../i18n'
import { lookUp } from '../values'

/** Sunday first, as `byweekday` counts. */
export const WEEKDAY_SHORT_EN = ['Sun', 'Mon', 'Tue', 'Wed', 'Thu', 'Fri', 'Sat'] as const
export const EVENT_WEEKDAY_KEYS = WEEKDAY_SHORT_EN.map((day) => `event.weekday${day}` as const)

const FREQUENCY_NAMES = { daily: 'Daily', weekly: 'Weekly', monthly: 'Monthly', yearly: 'Yearly' } as const

/** A missing, zero or negative interval is 1. */
export const recurrenceInterval = ({ interval }: { interval?: number | null }) => Math.max(1, Math.trunc(interval || 1))

export function recurrenceLabel(rule: RecurrenceRule | null | undefined, t: BaseTranslate): string {
  const frequency = lookUp(FREQUENCY_NAMES, rule?.freq)
  // A frequency that this client doesn't know occurs only at its start.
  if (!rule || !frequency) return t('peek.oneShot')
  const n = recurrenceInterval(rule)
  const base = n === 1 ? t(`peek.recurring${frequency}`) : t(`peek.recurringInterval${frequency}`, { n })
  const weekdays = rule.freq === 'weekly' ? (rule.byweekday ?? []).flatMap((day) => WEEKDAY_SHORT_EN[day] ?? []) : []
  if (weekdays.length === 0) return base
  const days = weekdays.map((day) => t(`peek.weekday${day}`)).join(t('peek.weekdaySeparator'))
  return t('peek.recurringWeeklyDays', { base, days })
}
