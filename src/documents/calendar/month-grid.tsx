import { formatHourMinute } from '@/core/format/date-values'
import { formatShortDate } from '@/core/format/time'
import { useBaseTranslate } from '@/core/i18n'
import { allDayPrefill, formatLongDay, timedPrefill } from './days'
import { useEventTitle } from './event-facts'
import { EventButton, type GridProps, markToday, WeekdayName } from './grid-parts'
import { useDragSelection } from './use-drag-selection'

const MAX_CHIPS = 3

function cellAt({ target }: { target: EventTarget | null }): number | undefined {
  const cell = target instanceof Element && target.closest<HTMLElement>('[data-cell]')
  return cell ? Number(cell.dataset.cell) : undefined
}

export function CalendarMonthGrid({ month, days, today, label, onEdit, onNew, onMenu }: GridProps & { month: number }) {
  const t = useBaseTranslate()
  const titleOf = useEventTitle()
  const { selection, onMouseDown } = useDragSelection(cellAt, ({ first, last, moved }) => {
    const day = days[first]?.day
    if (day) onNew(moved ? allDayPrefill(day, days[last]?.day) : timedPrefill(day))
  })

  return (
    // biome-ignore lint/a11y/noNoninteractiveTabindex: the keyboard scrolls it
    <section className="kv-month" aria-label={label} tabIndex={0}>
      <header aria-hidden>
        {days.slice(0, 7).map(({ day }) => (
          <span key={day.getDay()}>
            <WeekdayName day={day} />
          </span>
        ))}
      </header>
      <div>
        {days.map(({ day, occurrences }, index) => (
          <fieldset
            key={day.getTime()}
            aria-label={formatLongDay(day)}
            aria-current={markToday(day, today)}
            data-cell={index}
            data-outside={day.getMonth() !== month || undefined}
            data-selected={(selection && index >= selection.first && index <= selection.last) || undefined}
            onMouseDown={onMouseDown}
            onContextMenu={(event) =>
              onMenu(event, t('cal.newEventOn', { date: formatShortDate(day) }), timedPrefill(day))
            }
          >
            <p>
              <b>{day.getDate()}</b>
              {occurrences.length > MAX_CHIPS && <small>+{occurrences.length - MAX_CHIPS}</small>}
            </p>
            {occurrences.slice(0, MAX_CHIPS).map(({ event, occurrence }) => (
              <EventButton
                key={`${event.id} ${occurrence.getTime()}`}
                event={event}
                title={`${formatHourMinute(occurrence)} · ${titleOf(event)}`}
                onClick={() => onEdit(event)}
              >
                <span>{formatHourMinute(occurrence)}</span> <b className="kv-cut">{titleOf(event)}</b>
              </EventButton>
            ))}
          </fieldset>
        ))}
      </div>
    </section>
  )
}
