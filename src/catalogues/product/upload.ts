export default {
  'upload.tooLarge': ['file too large: {size} (max {max})', '文件太大：{size}（上限 {max}）'],
  'upload.typeNotAllowed': ['This file type is not supported ({mime}).', '暂不支持这种文件类型（{mime}）。'],
} as const
