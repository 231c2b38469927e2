export default {
  'moblib.tabDocuments': ['Documents', '??'],
  'moblib.tabBoards': ['Boards', '??'],
  'moblib.tabCalendar': ['Calendar', '??'],
  'moblib.untitledBoard': ['??', '??'],
} as const
