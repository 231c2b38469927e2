export default {
  'msgview.messageCount': ['{n} messages', '?? {n}'],
} as const
