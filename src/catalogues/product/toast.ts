export default {
  'toast.emptyBody': ['(empty message)', '（空消息）'],
  'toast.docMention': ['{who} @-mentioned you in “{title}”', '{who} 在《{title}》里提到了你'],
  'toast.comingUpNow': ['Starting now', '马上开始'],
  'toast.comingUpMinutes': ['Coming up in {n} min', '{n} 分钟后开始'],
  'toast.comingUpHours': ['Coming up in {n}h', '{n} 小时后开始'],
  'toast.more': ['+{n} more', '还有 {n} 条'],
  'toast.moreTitle': ['{n} more message(s) from this conversation', '这个对话还有 {n} 条消息'],
  'toast.unreadTitle': ['{n} unread in this conversation', '这个对话有 {n} 条未读'],
} as const
