export default {
  'opsAccounts.refreshVersion': ['??', '??'],
  'opsAccounts.active': ['Active', '正常'],
  'opsAccounts.suspended': ['Suspended', '已停用'],
  'opsAccounts.deleted': ['Deleted', '已注销'],
  'opsAccounts.scope': ['??', '??'],
  'opsAccounts.activeSummary': ['Active accounts · {admins} platform admins · {free} Free · {pro} Pro · {max} Max', '正常账号中，{admins} 位平台管理员 · 免费 {free} · Pro {pro} · Max {max}'],
  'opsAccounts.archiveSearch': ['??', '??'],
  'opsAccounts.archiveHint': ['??', '??'],
  'opsAccounts.deletedAt': ['??', '??'],
  'opsAccounts.noArchived': ['??', '??'],
  'opsAccounts.archivedDuringReview': ['??', '??'],
} as const
