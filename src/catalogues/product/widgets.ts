export default {
  'confirm.title': ['Please confirm', '请确认'],
  'pane.resize': ['Width of the list', '列表宽度'],
  'picker.chooseDate': ['Choose a date', '选择日期'],
  'sheet.actions': ['Actions', '操作'],
} as const
