export default {
  'me.subtitle': ['Your profile, language and appearance.', '你的资料、语言和外观。'],
  'me.sameOrigin': ['this server', '当前服务器'],
} as const
