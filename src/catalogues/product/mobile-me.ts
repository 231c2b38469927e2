export default {
  'mobileMe.entries': ['More pages', '更多功能'],
  'mobileMe.advanced': ['Advanced', '高级'],
} as const
