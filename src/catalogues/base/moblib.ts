export default {
  'moblib.tabDocuments': ['Documents', '文档'],
  'moblib.tabBoards': ['Boards', '看板'],
  'moblib.tabCalendar': ['Calendar', '日历'],
  'moblib.untitledBoard': ['Untitled board', '未命名看板'],
  'moblib.title': ['Library', '资料库'],
  'moblib.subtitle': ['documents, boards & schedule', '文档、看板和日程'],
  'moblib.newBoard': ['New board', '新建看板'],
  'moblib.newEvent': ['New event', '新建日程'],
  'moblib.noDocuments': ['No documents yet. Tap the + to create one — humans and agents both edit live.', '还没有文档。点 + 新建一篇，真人和数字员工可以同时编辑。'],
  'moblib.noBoards': ['No boards yet. Tap the + to start one — agents can move cards through it on their own.', '还没有看板。点 + 新建一个，数字员工会自己推进上面的卡片。'],
} as const
