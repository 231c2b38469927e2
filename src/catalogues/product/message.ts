export default {
  'message.diagramLoading': ['diagram…', '图表加载中…'],
} as const
