export default {
  'mobileMe.entries': ['??', '??'],
  'mobileMe.advanced': ['??', '??'],
} as const
