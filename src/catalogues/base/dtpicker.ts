export default {
  'dtpicker.prevMonth': ['??', '??'],
  'dtpicker.nextMonth': ['??', '??'],
  'dtpicker.today': ['??', '??'],
  'dtpicker.clear': ['??', '??'],
  'dtpicker.hourLabel': ['hr', '时'],
  'dtpicker.minuteLabel': ['??', '??'],
} as const
