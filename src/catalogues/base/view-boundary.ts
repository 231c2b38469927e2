export default {
  'viewBoundary.tryAgain': ['Try again', '重试'],
  'viewBoundary.hitASnag': ['{name} hit a snag.', '{name}遇到了一点问题。'],
  'viewBoundary.fallbackMsg': ['An unexpected error occurred while rendering this tab.', '渲染此页面时发生了意外错误。'],
} as const
