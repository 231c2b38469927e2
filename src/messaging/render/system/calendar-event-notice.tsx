import type { SystemMessageBody } from '@/core/api/chat/messages'
import { useTranslate } from '@/core/i18n'
import { nonEmptyText, trimmedOrNull } from '@/core/rules/values'
import { IconCalendar } from '@/ui/icons'
import { EntityLink } from '../references/entity-link'

export function CalendarEventNotice({ body }: { body: SystemMessageBody }) {
  const t = useTranslate()
  const id = nonEmptyText(body.eventId)
  const title = trimmedOrNull(body.title) ?? t('calendarNotice.untitled')
  return (
    <p className="kv-system">
      <IconCalendar size={14} />
      {t('calendarNotice.label')} ·{' '}
      {id ? (
        <EntityLink to={{ type: 'calendar', id }} className="kv-system-name" title={t('calendarNotice.open')}>
          <span className="kv-cut">{title}</span>
        </EntityLink>
      ) : (
        title
      )}
    </p>
  )
}
