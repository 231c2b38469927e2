export default {
  'combobox.toggleMenu': ['Toggle menu', '切换菜单'],
  'combobox.select': ['Select', '请选择'],
  'combobox.search': ['Search…', '搜索…'],
  'combobox.noMatches': ['No matches', '没有匹配项'],
} as const
