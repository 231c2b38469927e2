export default {
  'moblib.tabDocuments': ['Documents', '文档'],
  'moblib.tabBoards': ['Boards', '看板'],
  'moblib.tabCalendar': ['Calendar', '日历'],
  'moblib.untitledBoard': ['Untitled board', '未命名看板'],
} as const
