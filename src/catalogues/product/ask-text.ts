export default {
  'askText.title': ['Enter a value', '请填写'],
  'askText.confirm': ['OK', '确定'],
  'askText.required': ['This cannot be empty.', '这一项不能为空。'],
  'askText.multilineHint': ['⌘/Ctrl + Enter to confirm', '⌘/Ctrl + 回车确认'],
} as const
