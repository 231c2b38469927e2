export default {
  'viewBoundary.tryAgain': ['??', '??'],
  'viewBoundary.hitASnag': ['{name} hit a snag.', '{name}遇到了一点问题。'],
  'viewBoundary.fallbackMsg': ['??', '??'],
} as const
