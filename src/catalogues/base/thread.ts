export default {
  'thread.title': ['Thread', '??'],
  'thread.close': ['??', '??'],
  'thread.replies': ['??', '??'],
  'thread.loading': ['loading replies…', '??'],
  'thread.empty': ['No replies yet — be the first.', '??'],
  'thread.replyingTo': ['Replying to', '??'],
  'thread.placeholder': ['Reply in thread…', '??'],
  'thread.reply': ['reply', '??'],
  'thread.replyCountOne': ['{count} reply', '{count} 条回复'],
  'thread.replyCountMany': ['{count} replies', '{count} 条回复'],
  'thread.replyPlural': ['replies', '??'],
} as const
