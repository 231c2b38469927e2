export default {
  'engineFailure.title': ['{name} could not finish this time', '{name} 这次没能完成'],
  'engineFailure.someone': ['The digital employee', '数字员工'],
  'engineFailure.paused': ['Paused; tries again automatically in about {n} min', '已暂停，约 {n} 分钟后自动重试'],
  'engineFailure.viewUsage': ['View usage', '查看用量'],
  'engineFailure.contactAdmin': ['Please contact your company admin', '请联系企业管理员'],
  'engineFailure.actionFailed': ['That did not work: {error}', '操作没有成功：{error}'],
} as const
