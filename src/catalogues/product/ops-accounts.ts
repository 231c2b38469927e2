export default {
  'opsAccounts.refreshVersion': ['The account service is updating. Refresh the account list shortly.', '账号服务正在更新，请稍后刷新账号列表。'],
  'opsAccounts.active': ['Active', '正常'],
  'opsAccounts.suspended': ['Suspended', '已停用'],
  'opsAccounts.deleted': ['Deleted', '已注销'],
  'opsAccounts.scope': ['Account status', '账号状态'],
  'opsAccounts.activeSummary': ['Active accounts · {admins} platform admins · {free} Free · {pro} Pro · {max} Max', '正常账号中，{admins} 位平台管理员 · 免费 {free} · Pro {pro} · Max {max}'],
  'opsAccounts.archiveSearch': ['Search by user ID', '按用户 ID 搜索'],
  'opsAccounts.archiveHint': ['Deleted accounts are listed by ID and date only, and cannot be changed.', '已注销的账号只显示用户 ID 和时间，不能修改。'],
  'opsAccounts.deletedAt': ['Deleted on', '注销时间'],
  'opsAccounts.noArchived': ['No deleted accounts found.', '没有找到已注销的账号。'],
  'opsAccounts.archivedDuringReview': ['This account has been deleted. Refresh the list; it is now under “Deleted”.', '这个账号已注销。刷新列表后，可以在「已注销」里找到。'],
} as const
