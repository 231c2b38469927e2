import type { SlotTable } from '@/core/registry'

export default {
  CalendarView: async () => (await import('./calendar-view')).CalendarView,
  MobileCalendar: async () => (await import('./mobile-calendar')).MobileCalendar,
} satisfies SlotTable
