export default {
  'time.justNow': ['just now', '刚刚'],
  'time.minutesAgo': ['{n} min ago', '{n} 分钟前'],
  'time.hoursAgo': ['{n} h ago', '{n} 小时前'],
  'time.daysAgo': ['{n} d ago', '{n} 天前'],
  'time.yesterday': ['Yesterday {time}', '昨天 {time}'],
  'time.inMinutes': ['in {n} min', '{n} 分钟后'],
  'time.inHours': ['in {n} h', '{n} 小时后'],
  'time.inDays': ['in {n} days', '{n} 天后'],
  'time.hours': ['{n} h', '{n} 小时'],
  'time.minutes': ['{n} min', '{n} 分钟'],
  'time.seconds': ['{n} s', '{n} 秒'],
} as const
