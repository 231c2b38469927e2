export default {
  'tool.bash': ['Uses a computer', '操作电脑'],
  'tool.web': ['Web search', '联网搜索'],
  'tool.browser': ['Browses the web', '浏览网页'],
  'tool.image': ['Reads images', '看图识图'],
  'tool.memory': ['Long-term memory', '长期记忆'],
  'tool.phone': ['Phone calls and iPhone', '电话和手机'],
} as const
