export default {
  'calendarNotice.label': ['Scheduled event', '??'],
  'calendarNotice.untitled': ['Untitled event', '??'],
  'calendarNotice.open': ['Open event', '??'],
  'calendarNotice.preview': ['📅 Scheduled event: {title}', '📅 日程到点：{title}'],
} as const
