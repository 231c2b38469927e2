import { useLayoutEffect, useRef } from 'react'
import { pad2 } from '@/core/format/time'
import { useBaseTranslate } from '@/core/i18n'
import { clamp } from '@/core/rules/values'
import { cssVars } from '@/ui/css-vars'
import { type DayBlock, dayBlocks } from './day-blocks'
import { DAY_MINUTES, formatLongDay, timedPrefill, timeSpan } from './days'
import { useEventTitle } from './event-facts'
import { EventButton, type GridProps, markToday, WeekdayName } from './grid-parts'
import { useDragSelection } from './use-drag-selection'

const HOUR_HEIGHT_PX = 48
const SLOT_MINUTES = 30
const SLOT_HEIGHT_PX = 24
const TWO_LINES_PX = 28
const LINE_PX = 16
/** A narrow block breaks before it, and so shows its start alone rather than "09:00–". */
const BREAKING_DASH = '\u200b–\u2060'
/** The grid opens on the working day. */
const FIRST_SHOWN_MINUTE = 7 * 60 + 45
const LABELLED_HOURS = Array.from({ length: 23 }, (_, index) => index + 1)

const pixelsOf = (minutes: number) => (minutes / 60) * HOUR_HEIGHT_PX
const linesIn = (height: number) => (height > TWO_LINES_PX ? Math.max(2, Math.floor((height - 8) / LINE_PX)) : 1)
const clockOf = (minute: number) => `${pad2(Math.floor(minute / 60))}:${pad2(minute % 60)}`

export function CalendarTimeGrid({ days, label, ...column }: GridProps) {
  const t = useBaseTranslate()
  const titleOf = useEventTitle()
  const columns = days.map(({ day, occurrences }) => ({ day, ...dayBlocks(occurrences) }))
  const rows = Math.max(...columns.map(({ allDay }) => allDay.length))
  const box = useRef<HTMLElement>(null)
  useLayoutEffect(() => void box.current?.scrollTo(0, pixelsOf(FIRST_SHOWN_MINUTE)), [])

  return (
    <section
      ref={box}
      className="kv-week"
      style={cssVars({ days: days.length, rows })}
      aria-label={label}
      // biome-ignore lint/a11y/noNoninteractiveTabindex: the keyboard scrolls it
      tabIndex={0}
    >
      <header aria-hidden>
        <i />
        {days.map(({ day }) => (
          <span key={day.getDay()} aria-current={markToday(day, column.today)}>
            <WeekdayName day={day} />
            <b>{day.getDate()}</b>
          </span>
        ))}
      </header>
      {rows > 0 && (
        <div className="kv-all-day">
          <small>{t('event.allDay')}</small>
          {columns.map(({ day, allDay }) => (
            <div key={day.getTime()}>
              {allDay.map(({ event }) => (
                <EventButton key={event.id} event={event} title={titleOf(event)} onClick={() => column.onEdit(event)}>
                  <b className="kv-cut">{titleOf(event)}</b>
                </EventButton>
              ))}
            </div>
          ))}
        </div>
      )}
      <div style={{ height: pixelsOf(DAY_MINUTES) }}>
        <div className="kv-hours" aria-hidden>
          {LABELLED_HOURS.map((hour) => (
            <span key={hour} style={{ top: pixelsOf(hour * 60) }}>
              {clockOf(hour * 60)}
            </span>
          ))}
        </div>
        {columns.map(({ day, timed }) => (
          <DayColumn key={day.getTime()} day={day} blocks={timed} {...column} />
        ))}
      </div>
    </section>
  )
}

interface DayColumnProps extends Omit<GridProps, 'days' | 'label'> {
  day: Date
  blocks: DayBlock[]
}

function DayColumn({ day, blocks, today, onEdit, onNew, onMenu }: DayColumnProps) {
  const t = useBaseTranslate()
  const titleOf = useEventTitle()
  const column = useRef<HTMLFieldSetElement>(null)

  function slotAt({ clientY }: { clientY: number }): number {
    const y = clientY - (column.current?.getBoundingClientRect().top ?? 0)
    return clamp(Math.floor(y / SLOT_HEIGHT_PX), 0, DAY_MINUTES / SLOT_MINUTES - 1)
  }
  const { selection, onMouseDown } = useDragSelection(slotAt, ({ first, last, moved }) =>
    onNew(timedPrefill(day, first * SLOT_MINUTES, moved ? (last + 1) * SLOT_MINUTES : undefined)),
  )

  return (
    <fieldset
      ref={column}
      className="kv-day"
      aria-label={formatLongDay(day)}
      aria-current={markToday(day, today)}
      onMouseDown={onMouseDown}
      onContextMenu={(event) => {
        const minute = slotAt(event) * SLOT_MINUTES
        onMenu(event, t('cal.newEventAt', { time: clockOf(minute) }), timedPrefill(day, minute))
      }}
    >
      {blocks.map((each) => {
        const { event, occurrence, start, length, left, width, depth, clear } = each
        const height = pixelsOf(length)
        const lines = linesIn(pixelsOf(Math.min(length, clear)))
        const paddingBlock = clamp((height - lines * LINE_PX) / 2, 0, 4)
        return (
          <EventButton
            key={`${event.id} ${occurrence.getTime()}`}
            event={event}
            title={titleOf(event)}
            style={{ top: pixelsOf(start), height, paddingBlock, ...cssVars({ left, width, depth, lines }) }}
            onClick={() => onEdit(event)}
          >
            <span>
              <b>{titleOf(event)}</b>{' '}
              <span className={lines > 1 ? undefined : 'sr-only'}>{timeSpan(each, BREAKING_DASH)}</span>
            </span>
          </EventButton>
        )
      })}
      {selection && <SelectionBox from={selection.first * SLOT_MINUTES} to={(selection.last + 1) * SLOT_MINUTES} />}
    </fieldset>
  )
}

const SelectionBox = ({ from, to }: { from: number; to: number }) => (
  <div className="kv-event kv-event-draft" style={{ top: pixelsOf(from), height: pixelsOf(to - from) }}>
    {clockOf(from)}–{clockOf(to)}
  </div>
)
