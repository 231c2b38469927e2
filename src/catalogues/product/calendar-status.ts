export default {
  'calendarStatus.active': ['Active', '生效中'],
  'calendarStatus.paused': ['Paused', '已暂停'],
  'calendarStatus.done': ['Done', '??'],
  'calendarStatus.cancelled': ['Cancelled', '??'],
} as const
