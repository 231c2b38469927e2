export default {
  'chatp.tab.detail': ['Project', '??'],
  'chatp.tab.work': ['Work ({n})', '关联工作（{n}）'],
  'chatp.tab.knowledge': ['Knowledge', '??'],
  'chatp.show': ['Project panel', '??'],
  'chatp.hide': ['??', '??'],
  'chatp.openProject': ['??', '??'],
  'chatp.newWork': ['Create work', '??'],
  'chatp.members': ['??', '??'],
} as const
