export default {
  'engineFailure.title': ['{name} could not finish this time', '?? {name}'],
  'engineFailure.someone': ['The digital employee', '??'],
  'engineFailure.paused': ['Paused; tries again automatically in about {n} min', '?? {n}'],
  'engineFailure.viewUsage': ['View usage', '??'],
  'engineFailure.contactAdmin': ['Please contact your company admin', '??'],
  'engineFailure.actionFailed': ['That did not work: {error}', '?? {error}'],
} as const
