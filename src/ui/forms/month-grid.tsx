import { type KeyboardEvent, useRef } from 'react'
import { flushSync } from 'react-dom'
import { localDateString, makeDate, WEEKDAY_INITIALS } from '@/core/format/date-values'
import { dateFormatter } from '@/core/format/time'
import { useLocaleCode } from '@/core/i18n'
import { runKeyAction } from '../keyboard'

const DAYS_SHOWN = 42

const formatDayName = dateFormatter({ dateStyle: 'full' })

const addDays = (day: Date, days: number) => makeDate(day.getFullYear(), day.getMonth(), day.getDate() + days)

/** The 31st becomes the last day of a shorter month. */
export function addMonths(day: Date, months: number): Date {
  const last = makeDate(day.getFullYear(), day.getMonth() + months + 1, 0)
  return addDays(last, Math.min(0, day.getDate() - last.getDate()))
}

/** A value has room for four digits of a year. */
export const isPickable = (day: Date) => day.getFullYear() >= 1 && day.getFullYear() <= 9999

interface MonthGridProps {
  /** The one day that Tab reaches. Its month is shown. */
  cursor: Date
  chosenDay: string | null
  onMove: (day: Date) => void
  onPick: (day: Date) => void
}

export function MonthGrid({ cursor, chosenDay, onMove, onPick }: MonthGridProps) {
  const locale = useLocaleCode()
  const cursorButton = useRef<HTMLButtonElement>(null)
  const first = addDays(cursor, 1 - cursor.getDate())
  const days = Array.from({ length: DAYS_SHOWN }, (_, index) => addDays(first, index - first.getDay()))

  function onKeyDown(event: KeyboardEvent) {
    const goTo = (day: Date) => () => {
      flushSync(() => onMove(day))
      cursorButton.current?.focus()
    }
    runKeyAction(event, {
      ArrowLeft: goTo(addDays(cursor, -1)),
      ArrowRight: goTo(addDays(cursor, 1)),
      ArrowUp: goTo(addDays(cursor, -7)),
      ArrowDown: goTo(addDays(cursor, 7)),
      Home: goTo(addDays(cursor, -cursor.getDay())),
      End: goTo(addDays(cursor, 6 - cursor.getDay())),
      PageUp: goTo(addMonths(cursor, -1)),
      PageDown: goTo(addMonths(cursor, 1)),
    })
  }

  return (
    <div className="kv-picker-days">
      {days.slice(0, 7).map((day) => (
        <small key={day.getDay()} aria-hidden>
          {WEEKDAY_INITIALS[locale][day.getDay()]}
        </small>
      ))}
      {days.map((day) => {
        const name = localDateString(day)
        const isCursor = name === localDateString(cursor)
        return (
          <button
            key={name}
            ref={isCursor ? cursorButton : undefined}
            type="button"
            tabIndex={isCursor ? 0 : -1}
            disabled={!isPickable(day)}
            aria-label={formatDayName(day, locale)}
            aria-pressed={name === chosenDay}
            aria-current={name === localDateString() ? 'date' : undefined}
            data-autofocus={isCursor || undefined}
            data-outside={day.getMonth() !== cursor.getMonth() || undefined}
            onKeyDown={onKeyDown}
            onClick={() => onPick(day)}
          >
            {day.getDate()}
          </button>
        )
      })}
    </div>
  )
}
