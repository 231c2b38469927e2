export default {
  'sess.dir.idle': ['Session closed', '会话已关闭'],
  'sess.dir.retained': ['Work ended', '工作已结束'],
  'sess.updated': ['Updated {when}', '{when}更新'],
  'sess.lane.running': ['Running', '执行中'],
  'sess.lane.waiting_slot': ['Waiting for a slot', '等待执行名额'],
  'sess.lane.idle': ['Idle', '空闲'],
  'sess.order.fifo': ['First come, first served', '先到先做'],
  'sess.order.priority': ['By work priority', '按工作项优先级'],
} as const
