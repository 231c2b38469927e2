export default {
  'opsAccounts.refreshVersion': ['The account service is updating. Refresh the account list shortly.', '账号服务正在更新，请稍后刷新账号列表。'],
  'opsAccounts.active': ['Active', '正常'],
  'opsAccounts.suspended': ['Suspended', '已停用'],
  'opsAccounts.deleted': ['Deleted', '已注销'],
  'opsAccounts.scope': ['Account status', '账号状态'],
  'opsAccounts.activeSummary': ['Active accounts · {admins} platform admins · {free} Free · {pro} Pro · {max} Max', '正常账号中，{admins} 位平台管理员 · 免费 {free} · Pro {pro} · Max {max}'],
  'opsAccounts.archiveSearch': ['Search by account ID', '按账号 ID 搜索'],
  'opsAccounts.archiveHint': ['Deleted accounts retain an ID and dates for historical reference.', '已注销账号保留账号 ID 和日期，用于核对历史记录。'],
  'opsAccounts.deletedAt': ['Deleted at', '注销时间'],
  'opsAccounts.noArchived': ['No matching deletion records.', '没有匹配的注销记录。'],
  'opsAccounts.archivedDuringReview': ['This account has been deleted. Refresh the account list.', '该账号已注销，请刷新账号列表。'],
} as const
