export default {
  'act.showAll': ['?? {n}', '?? {n}'],
  'act.showLess': ['??', '??'],
} as const
