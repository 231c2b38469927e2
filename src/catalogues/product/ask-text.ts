export default {
  'askText.title': ['??', '??'],
  'askText.confirm': ['??', '??'],
  'askText.required': ['??', '??'],
  'askText.multilineHint': ['⌘/Ctrl + Enter to confirm', '⌘/Ctrl + 回车确认'],
} as const
