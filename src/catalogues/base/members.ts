export default {
  'members.ariaLabel': ['Conversation members', '会话成员'],
  'members.countOne': ['{n} member', '{n} 位成员'],
  'members.countOther': ['{n} members', '{n} 位成员'],
  'members.youBadge': ['you', '你'],
} as const
