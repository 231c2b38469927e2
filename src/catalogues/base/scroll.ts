export default {
  'scroll.scrollToLatest': ['Scroll to latest message', '??'],
  'scroll.latestTitle': ['Latest message', '??'],
} as const
