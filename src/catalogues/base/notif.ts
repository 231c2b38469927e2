export default {
  'notif.calendarReminder': ['??', '??'],
  'notif.dismissAria': ['??', '??'],
} as const
