export default {
  'dtpicker.prevMonth': ['Previous month', '上个月'],
  'dtpicker.nextMonth': ['Next month', '下个月'],
  'dtpicker.today': ['Today', '今天'],
  'dtpicker.clear': ['Clear', '清除'],
  'dtpicker.hourLabel': ['hr', '时'],
  'dtpicker.minuteLabel': ['min', '分'],
} as const
