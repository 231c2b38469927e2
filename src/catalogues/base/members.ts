export default {
  'members.ariaLabel': ['??', '??'],
  'members.countOne': ['{n} member', '{n} 位成员'],
  'members.countOther': ['{n} members', '?? {n}'],
  'members.youBadge': ['you', '??'],
} as const
