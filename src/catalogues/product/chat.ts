export default {
  'chat.multi.uploadFailed': ['{name} did not upload: {error}', '{name} 上传失败：{error}'],
  'chat.multi.tooMany': ['a message takes at most {max} files; left out: {names}', '一条消息最多 {max} 个文件，没有加入：{names}'],
} as const
