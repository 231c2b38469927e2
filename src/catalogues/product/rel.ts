export default {
  'rel.inMinutes': ['in {n}m', '{n} 分钟后'],
  'rel.inHours': ['in {n}h', '{n} 小时后'],
  'rel.inDays': ['in {n}d', '{n} 天后'],
  'rel.inWeeks': ['in {n}w', '{n} 周后'],
  'rel.agoMinutes': ['{n}m ago', '{n} 分钟前'],
  'rel.agoHours': ['{n}h ago', '{n} 小时前'],
  'rel.agoDays': ['{n}d ago', '{n} 天前'],
  'rel.agoWeeks': ['{n}w ago', '{n} 周前'],
} as const
