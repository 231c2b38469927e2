export default {
  'msgview.messageCount': ['{n} messages', '{n} 条消息'],
  'msgview.boardSize': ['{columns} columns · {cards} cards', '{columns} 列 · {cards} 张卡片'],
  'msgview.jumpToNumber': ['Jump to message #{n}', '跳到第 {n} 条消息'],
  'msgview.open.board': ['Open board {name}', '打开看板 {name}'],
  'msgview.open.calendar': ['Open calendar event {name}', '打开日程 {name}'],
  'msgview.open.card': ['Open card {name}', '打开卡片 {name}'],
  'msgview.open.document': ['Open document {name}', '打开文档 {name}'],
  'msgview.react': ['React {emoji}', '回应 {emoji}'],
  'msgview.toolCall': ['[tool call]', '[工具调用]'],
  'msgview.updated': ['Updated {age}', '更新于 {age}'],
} as const
