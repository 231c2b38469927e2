export default {
  'board.showCancelled': ['Show cancelled ({n})', '?? {n}'],
  'board.columnMenu': ['Column actions', '??'],
  'board.renameColumn': ['Rename', '??'],
  'board.kindCurrent': ['current', '??'],
  'board.showPaused': ['Show paused ({n})', '?? {n}'],
} as const
