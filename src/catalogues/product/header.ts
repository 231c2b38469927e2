export default {
  'header.search': ['??', '??'],
  'header.searchEmpty': ['??', '??'],
  'header.searchPeople': ['??', '??'],
  'header.searchChats': ['??', '??'],
  'header.searchMessages': ['??', '??'],
} as const
