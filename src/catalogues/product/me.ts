export default {
  'me.subtitle': ['Your profile, language and appearance.', '个人资料、语言和外观。'],
  'me.sameOrigin': ['this server', '当前服务器'],
  'me.saveFailed': ['Your change could not be saved. Please try again.', '更改未能保存，请重试。'],
} as const
