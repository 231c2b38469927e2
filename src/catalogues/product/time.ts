export default {
  'time.justNow': ['??', '??'],
  'time.minutesAgo': ['?? {n}', '?? {n}'],
  'time.hoursAgo': ['?? {n}', '?? {n}'],
  'time.daysAgo': ['?? {n}', '?? {n}'],
  'time.yesterday': ['Yesterday {time}', '昨天 {time}'],
  'time.inMinutes': ['in {n} min', '{n} 分钟后'],
  'time.inHours': ['in {n} h', '{n} 小时后'],
  'time.inDays': ['in {n} days', '{n} 天后'],
  'time.hours': ['{n} h', '{n} 小时'],
  'time.minutes': ['{n} min', '{n} 分钟'],
  'time.seconds': ['{n} s', '{n} 秒'],
} as const
