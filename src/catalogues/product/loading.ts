export default {
  'loading.shell': ['Opening Kovra…', '正在打开珂沃…'],
} as const
