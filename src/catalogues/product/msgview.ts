export default {
  'msgview.messageCount': ['{n} messages', '{n} 条消息'],
} as const
