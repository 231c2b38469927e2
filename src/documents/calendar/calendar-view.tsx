import { type MouseEvent, useMemo, useState } from 'react'
import { dateFormatter } from '@/core/format/time'
import { useBaseTranslate } from '@/core/i18n'
import { Button, IconButton } from '@/ui/button'
import { IconCalendar, IconChevronLeft, IconChevronRight, IconPlus } from '@/ui/icons'
import { ContextMenu } from '@/ui/layers/menu'
import { Segments } from '@/ui/segments'
import {
  addDays,
  allDayPrefill,
  type EventPrefill,
  firstOfMonth,
  formatMonth,
  formatWeek,
  monthDays,
  weekDays,
  withOccurrences,
} from './days'
import { EventEditor } from './editor/event-editor'
import { CalendarMonthGrid } from './month-grid'
import { CalendarTimeGrid } from './time-grid'
import { UpcomingList } from './upcoming-list'
import { useCalendarScreen } from './use-calendar-screen'
import './calendar.css'

const VIEW_NAMES = ['day', 'week', 'month'] as const

interface View {
  days(cursor: Date): Date[]
  step(cursor: Date, direction: number): Date
  label(cursor: Date): string
}

const VIEWS: Record<(typeof VIEW_NAMES)[number], View> = {
  day: { days: (cursor) => [cursor], step: addDays, label: dateFormatter({ dateStyle: 'full' }) },
  week: {
    days: weekDays,
    step: (cursor, direction) => addDays(cursor, 7 * direction),
    label: formatWeek,
  },
  month: { days: monthDays, step: firstOfMonth, label: formatMonth },
}

export function CalendarView() {
  const t = useBaseTranslate()
  const { events, today, editor, openers } = useCalendarScreen()
  const [viewName, setViewName] = useState<keyof typeof VIEWS>('week')
  const [cursor, setCursor] = useState(today)
  const [menu, setMenu] = useState<{ x: number; y: number; label: string; prefill: EventPrefill } | null>(null)
  const view = VIEWS[viewName]
  const days = useMemo(() => withOccurrences(view.days(cursor), events), [view, cursor, events])

  function onMenu(event: MouseEvent, label: string, prefill: EventPrefill) {
    event.preventDefault()
    setMenu({ x: event.clientX, y: event.clientY, label, prefill })
  }

  const grid = { days, today, label: view.label(cursor), onMenu, ...openers }
  return (
    <div className="kv-calendar">
      <header className="kv-page-head">
        <h1>
          <IconCalendar size={22} />
          {t('cal.title')}
        </h1>
        <IconButton label={t('cal.previous')} onClick={() => setCursor(view.step(cursor, -1))}>
          <IconChevronLeft />
        </IconButton>
        <Button onClick={() => setCursor(new Date())}>{t('cal.today')}</Button>
        <IconButton label={t('cal.next')} onClick={() => setCursor(view.step(cursor, 1))}>
          <IconChevronRight />
        </IconButton>
        <b className="kv-cut" aria-live="polite">
          {grid.label}
        </b>
        <Segments
          label={t('cal.title')}
          choices={VIEW_NAMES.map((key) => ({ key, label: t(`cal.${key}`) }))}
          value={viewName}
          onChange={setViewName}
        />
        <Button variant="primary" icon={<IconPlus />} onClick={() => openers.onNew()}>
          {t('cal.newEvent')}
        </Button>
      </header>
      <div className="kv-card kv-calendar-paper">
        {viewName === 'month' ? (
          <CalendarMonthGrid month={cursor.getMonth()} {...grid} />
        ) : (
          <CalendarTimeGrid {...grid} />
        )}
      </div>
      <UpcomingList events={events} today={today} {...openers} />
      {menu && (
        <ContextMenu
          x={menu.x}
          y={menu.y}
          items={[
            { label: menu.label, onSelect: () => openers.onNew(menu.prefill) },
            { label: t('cal.newAllDay'), onSelect: () => openers.onNew(allDayPrefill(menu.prefill.startAt)) },
          ]}
          onClose={() => setMenu(null)}
        />
      )}
      {editor && <EventEditor {...editor} />}
    </div>
  )
}
