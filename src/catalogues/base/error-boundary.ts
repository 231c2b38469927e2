export default {
  'errorBoundary.resetView': ['Reset view', '重置视图'],
  'errorBoundary.reload': ['Reload', '重新加载'],
  'errorBoundary.somethingCracked': ['Something cracked.', '页面出错了。'],
  'errorBoundary.fallbackBody': ['The view hit an unexpected state. Your data is safe — this is just the screen reacting badly.', '视图出现异常状态。您的数据是安全的——只是界面反应异常。'],
} as const
