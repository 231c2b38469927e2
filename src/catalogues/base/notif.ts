export default {
  'notif.calendarReminder': ['Calendar reminder', '日历提醒'],
  'notif.dismissAria': ['Dismiss', '关闭'],
} as const
