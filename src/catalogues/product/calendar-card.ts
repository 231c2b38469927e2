export default {
  'calendarCard.for': ['for {name}', '由 {name} 执行'],
} as const
