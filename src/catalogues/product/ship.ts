export default {
  'ship.status.pending': ['??', '??'],
  'ship.status.running': ['??', '??'],
  'ship.status.passed': ['??', '??'],
  'ship.status.failed': ['Failed', '未通过'],
  'ship.status.waived': ['Waived', '已豁免'],
  'ship.owner': ['?? {id}', '?? {id}'],
} as const
