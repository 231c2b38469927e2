export default {
  'calendarNotice.label': ['Scheduled event', '日程到点'],
  'calendarNotice.untitled': ['Untitled event', '未命名日程'],
  'calendarNotice.open': ['Open event', '打开日程'],
  'calendarNotice.preview': ['📅 Scheduled event: {title}', '📅 日程到点：{title}'],
  'calendarNotice.started': ['Started. The result will appear in the chat.', '已开始执行，结果会出现在会话里。'],
} as const
