export default {
  'client.updateRequired': ['Update Kovra to continue', '??'],
  'client.updateRequiredBody': ['This device is running {current}. Version {minimum} or newer is required.', '当前版本为 {current}，最低需要 {minimum}。'],
  'client.downloadUpdate': ['??', '??'],
  'client.checkUpdate': ['??', '??'],
  'client.contactAdmin': ['??', '??'],
  'client.updateAvailable': ['?? {version}', '?? {version}'],
} as const
