export default {
  'sess.dir.idle': ['??', '??'],
  'sess.dir.retained': ['??', '??'],
  'sess.updated': ['Updated {when}', '?? {when}'],
  'sess.lane.running': ['??', '??'],
  'sess.lane.waiting_slot': ['Waiting for a slot', '等待执行名额'],
  'sess.lane.idle': ['??', '??'],
  'sess.order.fifo': ['First come, first served', '先到先做'],
  'sess.order.priority': ['By work priority', '按工作项优先级'],
} as const
