export default {
  'board.showCancelled': ['Show cancelled ({n})', '显示已取消（{n}）'],
  'board.columnMenu': ['Column actions', '列操作'],
  'board.renameColumn': ['Rename', '重命名'],
  'board.kindCurrent': ['current', '当前'],
  'board.showPaused': ['Show paused ({n})', '显示已暂停（{n}）'],
} as const
