import { useState } from 'react'
import {
  formatLocalDateTime,
  localDateString,
  makeDate,
  PICKER_MINUTES,
  type PickerMode,
  parseDateTimeValue,
} from '@/core/format/date-values'
import { useBaseTranslate, useLocaleCode } from '@/core/i18n'
import { Button, IconButton } from '../button'
import { IconChevronLeft, IconChevronRight } from '../icons'
import { addMonths, isPickable, MonthGrid } from './month-grid'
import { TimeColumn } from './time-column'
import './date-time-picker.css'

const HOURS = Array.from({ length: 24 }, (_, hour) => hour)

const nearestMinute = (minute: number) =>
  PICKER_MINUTES.reduce<number>((best, each) => (Math.abs(each - minute) < Math.abs(best - minute) ? each : best), 0)

function today(): Date {
  const now = new Date()
  return makeDate(now.getFullYear(), now.getMonth(), now.getDate())
}

interface DateTimePanelProps {
  value: string
  mode: PickerMode
  allowClear?: boolean
  onChange: (value: string) => void
  onDone: () => void
}

export function DateTimePanel({ value, mode, allowClear, onChange, onDone }: DateTimePanelProps) {
  const t = useBaseTranslate()
  const locale = useLocaleCode()
  const { date, hour, minute } = parseDateTimeValue(value)
  // The day that the keyboard is on, whose month is shown. It returns to the value's day whenever that changes.
  const chosenDay = date && localDateString(date)
  const [moved, setMoved] = useState<{ to: Date; chosenDay: string | null }>()
  const cursor = moved?.chosenDay === chosenDay ? moved.to : (date ?? today())
  const moveTo = (to: Date) => isPickable(to) && setMoved({ to, chosenDay })

  function finish(next: string) {
    onChange(next)
    onDone()
  }

  function pickDay(day: Date) {
    moveTo(day)
    if (mode === 'date') finish(formatLocalDateTime(day, 0, 0))
    else onChange(formatLocalDateTime(day, hour, minute))
  }

  const pickTime = (hour: number, minute: number) => onChange(formatLocalDateTime(date ?? today(), hour, minute))

  function turnButton(months: number) {
    const to = addMonths(cursor, months)
    return { disabled: !isPickable(to), onClick: () => moveTo(to) }
  }

  return (
    <div className="kv-picker" data-mode={mode}>
      <div className="kv-picker-head">
        <IconButton label={t('dtpicker.prevMonth')} {...turnButton(-1)}>
          <IconChevronLeft />
        </IconButton>
        <b aria-live="polite">{cursor.toLocaleDateString(locale, { year: 'numeric', month: 'long' })}</b>
        <IconButton label={t('dtpicker.nextMonth')} {...turnButton(1)}>
          <IconChevronRight />
        </IconButton>
        <Button variant="ghost" size="small" className="ml-auto" onClick={() => pickDay(today())}>
          {t('dtpicker.today')}
        </Button>
        {allowClear && value !== '' && (
          <Button variant="ghost" size="small" onClick={() => finish('')}>
            {t('dtpicker.clear')}
          </Button>
        )}
      </div>
      <MonthGrid cursor={cursor} chosenDay={chosenDay} onMove={moveTo} onPick={pickDay} />
      {mode === 'datetime' && (
        <>
          <TimeColumn
            label={t('dtpicker.hourLabel')}
            values={HOURS}
            value={hour}
            onPick={(picked) => pickTime(picked, minute)}
          />
          <TimeColumn
            label={t('dtpicker.minuteLabel')}
            values={PICKER_MINUTES}
            value={nearestMinute(minute)}
            onPick={(picked) => pickTime(hour, picked)}
          />
        </>
      )}
    </div>
  )
}
