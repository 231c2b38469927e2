import type { Conversation } from '@/core/chat/conversation'
import { formatClock, formatShortDate, startOfLocalDay } from '@/core/format/time'
import { type BaseTranslate, getLocale } from '@/core/i18n'

type Muted = Pick<Conversation, 'mutedUntil'>

/** Both are empty for a time that doesn't parse; the day is also empty for today. */
function dayAndTime(end: string): [day: string, time: string] {
  const isToday = startOfLocalDay(end) === startOfLocalDay(Date.now())
  return [isToday ? '' : formatShortDate(end, getLocale()), formatClock(end, getLocale())]
}

export function mutedTooltip({ mutedUntil }: Muted, t: BaseTranslate): string {
  const when = mutedUntil && dayAndTime(mutedUntil).join(' ').trim()
  return when ? t('convo.mutedUntil', { when }) : t('convo.muted')
}

/** Short enough to stand beside a menu item. */
export function mutedHint({ mutedUntil }: Muted, t: BaseTranslate): string {
  if (!mutedUntil) return t('convo.muteHintForever')
  const when = dayAndTime(mutedUntil).find(Boolean)
  return when ? t('convo.muteHintUntil', { when }) : ''
}
