import { useCallback, useEffect, useState } from 'react'
import { useLocaleCode, useTranslate } from '../i18n'
import { secondsUntil } from '../rules/computers/pairing'
import { usePoll } from '../use-poll'
import { localDateString } from './date-values'
import { formatRelativeTime } from './relative-time'
import { formatClock, formatShortDate, MINUTE_MS } from './time'

/** The present time, read again at every interval while `running`. */
export function useNow(running: boolean, intervalMs = 500): number {
  const [now, setNow] = useState(Date.now)
  useEffect(() => {
    if (!running) return
    const tick = () => setNow(Date.now())
    tick()
    const timer = setInterval(tick, intervalMs)
    return () => clearInterval(timer)
  }, [running, intervalMs])
  return now
}

/** The local day as "YYYY-MM-DD". Its screen is drawn again at midnight, and not before. */
export function useToday(): string {
  const [today, setToday] = useState(() => localDateString())
  usePoll(true, MINUTE_MS, () => setToday(localDateString()), { whileHidden: true })
  return today
}

export const useSecondsLeft = (expiresAt: number | null) => secondsUntil(expiresAt, useNow(expiresAt !== null, 1000))

/** "Mar 6 09:30" in the person's language. */
export function useDateTimeFormatter(): (time: string) => string {
  const locale = useLocaleCode()
  return useCallback((time) => `${formatShortDate(time, locale)} ${formatClock(time, locale)}`.trim(), [locale])
}

/** "5 min ago" in the person's language, counted from the moment of this drawing. */
export function useRelativeTime(): (time: string) => string {
  const t = useTranslate()
  const locale = useLocaleCode()
  const now = Date.now()
  return (time) => formatRelativeTime(time, now, t, locale)
}
