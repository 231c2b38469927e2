export default {
  'walletNotice.recovered': ['Credits ran out on {month}/{day}; they have since been restored', '?? {month} {day}'],
  'walletNotice.recoveredUndated': ['Credits ran out earlier; they have since been restored', '??'],
} as const
