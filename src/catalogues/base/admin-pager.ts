export default {
  'adminPager.range': ['{from}–{to} of {total}', '第 {from}–{to} 条，共 {total} 条'],
  'adminPager.prev': ['Prev', '上一页'],
  'adminPager.next': ['Next', '下一页'],
} as const
