import { formatClock, formatDate, type Time } from '@/core/format/time'

/** Day and time of day; empty for what is no time. */
export const formatMoment = (time: Time, locale: string) =>
  `${formatDate(time, locale)} ${formatClock(time, locale)}`.trim()
