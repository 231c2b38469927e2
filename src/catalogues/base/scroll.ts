export default {
  'scroll.scrollToLatest': ['Scroll to latest message', '滚动到最新消息'],
  'scroll.latestTitle': ['Latest message', '最新消息'],
} as const
