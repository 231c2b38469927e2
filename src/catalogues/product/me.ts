export default {
  'me.subtitle': ['Your profile, language and appearance.', '??'],
  'me.sameOrigin': ['??', '??'],
} as const
