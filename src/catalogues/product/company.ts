export default {
  'company.summaryTitle': ['??', '??'],
  'company.summaryHint': ['??', '??'],
} as const
