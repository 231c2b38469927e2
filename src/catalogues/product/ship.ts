export default {
  'ship.status.pending': ['Pending', '待验证'],
  'ship.status.running': ['Running', '验证中'],
  'ship.status.passed': ['Passed', '已通过'],
  'ship.status.failed': ['Failed', '未通过'],
  'ship.status.waived': ['Waived', '已豁免'],
  'ship.owner': ['Owner @{id}', '负责人 @{id}'],
} as const
