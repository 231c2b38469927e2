export default {
  'assign.title': ['Assign work to {name}', '?? {name}'],
  'assign.submit': ['Assign', '??'],
  'assign.noBoards': ['There is no board yet. Create one on the Work page first.', '??'],
  'assign.done': ['Assigned. {name} will pick it up from the board.', '?? {name}'],
} as const
