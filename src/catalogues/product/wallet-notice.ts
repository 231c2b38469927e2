export default {
  'walletNotice.recovered': ['Credits ran out on {month}/{day}; they have since been restored', '积分曾在 {month} 月 {day} 日用完，现已恢复'],
  'walletNotice.recoveredUndated': ['Credits ran out earlier; they have since been restored', '积分此前曾用完，现已恢复'],
} as const
