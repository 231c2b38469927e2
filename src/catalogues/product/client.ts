export default {
  'client.updateRequired': ['Update Kovra to continue', '请更新珂沃后继续使用'],
  'client.updateRequiredBody': ['This device is running {current}. Version {minimum} or newer is required.', '当前版本为 {current}，最低需要 {minimum}。'],
  'client.downloadUpdate': ['Download update', '下载新版本'],
  'client.checkUpdate': ['Check for updates', '检查更新'],
  'client.contactAdmin': ['Ask your company admin for the latest version.', '请联系企业管理员获取最新版本。'],
  'client.updateAvailable': ['Kovra {version} is available.', '珂沃新版本 {version} 已发布。'],
} as const
