export default {
  'calendarStatus.active': ['Active', '生效中'],
  'calendarStatus.paused': ['Paused', '已暂停'],
  'calendarStatus.done': ['Done', '已完成'],
  'calendarStatus.cancelled': ['Cancelled', '已取消'],
} as const
