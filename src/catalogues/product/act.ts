export default {
  'act.showAll': ['Show all {n}', '展开全部 {n} 条'],
  'act.showLess': ['Show less', '收起'],
} as const
