export default {
  'status.idle': ['Idle', '空闲'],
} as const
