export default {
  'thread.title': ['Thread', '话题串'],
  'thread.close': ['Close thread', '关闭话题串'],
  'thread.replies': ['Replies', '回复'],
  'thread.loading': ['loading replies…', '正在加载回复…'],
  'thread.empty': ['No replies yet — be the first.', '还没有回复，来说第一句吧。'],
  'thread.replyingTo': ['Replying to', '回复'],
  'thread.placeholder': ['Reply in thread…', '在话题串中回复…'],
  'thread.reply': ['reply', '条回复'],
  'thread.replyCountOne': ['{count} reply', '{count} 条回复'],
  'thread.replyCountMany': ['{count} replies', '{count} 条回复'],
  'thread.replyPlural': ['replies', '条回复'],
} as const
