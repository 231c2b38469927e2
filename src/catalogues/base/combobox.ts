export default {
  'combobox.toggleMenu': ['??', '??'],
  'combobox.select': ['??', '??'],
  'combobox.search': ['??', '??'],
  'combobox.noMatches': ['??', '??'],
} as const
