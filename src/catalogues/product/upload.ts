export default {
  'upload.typeNotAllowed': ['This file type is not supported ({mime}).', '暂不支持这种文件类型（{mime}）。'],
} as const
