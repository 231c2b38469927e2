// The values of date and time fields: local texts without a zone, "YYYY-MM-DD" and "YYYY-MM-DDTHH:MM".
import { formatShortDateWithYear, pad2, type Time } from './time'

export type PickerMode = 'date' | 'datetime'

interface DateTimeValue {
  date: Date | null
  hour: number
  minute: number
}

export const WEEKDAY_INITIALS = { en: [...'SMTWTFS'], 'zh-CN': [...'日一二三四五六'] }
export const PICKER_MINUTES = [0, 5, 10, 15, 20, 25, 30, 35, 40, 45, 50, 55] as const
export const PICKER_GAP_PX = 4
export const PICKER_EDGE_PX = 12
export const PICKER_WIDTHS: Record<PickerMode, number> = { date: 272, datetime: 384 }

/** At noon, so that a change of the clocks never moves the day. Years below 100 stay literal. */
export function makeDate(year: number, month: number, day = 1): Date {
  const date = new Date(2000, 0, 1, 12)
  date.setFullYear(year, month, day)
  return date
}

export const localDateString = (date = new Date()) =>
  `${String(date.getFullYear()).padStart(4, '0')}-${pad2(date.getMonth() + 1)}-${pad2(date.getDate())}`

export const formatHourMinute = (date: Date) => `${pad2(date.getHours())}:${pad2(date.getMinutes())}`

export const formatLocalDateTime = (date: Date, hour: number, minute: number) =>
  `${localDateString(date)}T${pad2(hour)}:${pad2(minute)}`

export const toLocalInputValue = (date: Date) => formatLocalDateTime(date, date.getHours(), date.getMinutes())

export const toIsoString = (value: string) => new Date(value).toISOString()

export function parseDateTimeValue(text: string): DateTimeValue {
  const match = /^(\d{4})-(\d\d)-(\d\d)(?:T(\d\d):(\d\d))?/.exec(text)
  if (!match) return { date: null, hour: 9, minute: 0 }
  const field = (index: number) => Number(match[index] ?? 0)
  return { date: makeDate(field(1), field(2) - 1, field(3)), hour: field(4), minute: field(5) }
}

export function formatPickerValue(value: string, mode: PickerMode, placeholder: string, locale?: string): string {
  const { date, hour, minute } = parseDateTimeValue(value)
  if (!date) return placeholder
  const day = formatShortDateWithYear(date, locale)
  return mode === 'date' ? day : `${day}  ${pad2(hour)}:${pad2(minute)}`
}

/** Strictly later: 10:15 gives 10:30. */
export function nextQuarterHour(time: Time): Date {
  const date = new Date(time)
  date.setMinutes((Math.floor(date.getMinutes() / 15) + 1) * 15, 0, 0)
  return date
}
