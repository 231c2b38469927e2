export default {
  'message.codeCopy': ['COPY', '复制'],
  'message.codeCopied': ['COPIED', '已复制'],
  'message.diagramLoading': ['diagram…', '图表加载中…'],
} as const
