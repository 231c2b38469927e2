export default {
  'adminPager.range': ['{from}–{to} of {total}', '第 {from}–{to} 条，共 {total} 条'],
  'adminPager.prev': ['Prev', '??'],
  'adminPager.next': ['Next', '??'],
} as const
