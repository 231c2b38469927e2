export default {
  'assign.title': ['Assign work to {name}', '给 {name} 交办工作'],
  'assign.submit': ['Assign', '交办'],
  'assign.noBoards': ['There is no board yet. Create one on the Work page first.', '还没有看板，请先到「工作」页新建一个。'],
  'assign.done': ['Assigned. {name} will pick it up from the board.', '已交办，{name} 会从看板上接手。'],
} as const
