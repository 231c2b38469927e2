export default {
  'toast.emptyBody': ['(empty message)', '（空消息）'],
  'toast.docMention': ['?? {who} {title}', '?? {who} {title}'],
  'toast.comingUpNow': ['Starting now', '??'],
  'toast.comingUpMinutes': ['Coming up in {n} min', '?? {n}'],
  'toast.comingUpHours': ['Coming up in {n}h', '{n} 小时后开始'],
  'toast.more': ['+{n} more', '?? {n}'],
  'toast.moreTitle': ['{n} more message(s) from this conversation', '?? {n}'],
  'toast.unreadTitle': ['?? {n}', '?? {n}'],
} as const
