import { DAY_MS, formatDate, HOUR_MS, MINUTE_MS } from '@/core/format/time'
import { type BaseTranslate, useBaseTranslate } from '@/core/i18n'
import { useUserId } from '@/core/session/session'
import { useParticipants } from '@/core/stores/participants'

function documentAgeText(time: string, t: BaseTranslate): string {
  const age = Date.now() - Date.parse(time)
  if (age < MINUTE_MS) return t('docs.justNow')
  if (age < HOUR_MS) return t('docs.minutesAgo', { n: Math.floor(age / MINUTE_MS) })
  if (age < DAY_MS) return t('docs.hoursAgo', { n: Math.floor(age / HOUR_MS) })
  return formatDate(time)
}

/** "Who made it · how long ago it changed". */
export function useByline() {
  const t = useBaseTranslate()
  const userId = useUserId()
  const people = useParticipants(({ byId }) => byId)
  return ({ createdBy, updatedAt }: { createdBy: string | null; updatedAt: string }) =>
    `${people[createdBy ?? '']?.name ?? (createdBy === userId ? t('common.you') : (createdBy ?? '—'))} · ${documentAgeText(updatedAt, t)}`
}
