export default {
  'dm.notice.split': ['??', '??'],
  'dm.notice.notSplit': ['??', '??'],
  'dm.notice.dismiss': ['Got it', '??'],
} as const
