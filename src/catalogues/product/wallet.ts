export default {
  'wallet.title': ['Credit wallet', '积分钱包'],
  'wallet.refresh': ['Refresh balance', '刷新余额'],
  'wallet.balance': ['Available credits', '可用积分'],
  'wallet.quotaFoot': ['Period total {total} · {pct}% left', '本期总额 {total} · 剩余 {pct}%'],
  'wallet.used': ['Used this period', '本期已用'],
  'wallet.expiry': ['Next expiry', '最近到期'],
  'wallet.expiryHint': ['Expires at midnight Beijing time', '北京时间，到期日 0 点失效'],
  'wallet.period': ['Period: {from} to {to} (exclusive). Monthly credits do not roll over.', '本期：{from} 至 {to}（不含截止日），月度积分不结转。'],
  'wallet.exhausted': [
    'Credits exhausted. New digital employee requests are paused. Contact your administrator to add credits and resume.',
    '积分已用完，数字员工的新请求已暂停。请联系管理员补充积分，之后即可恢复。',
  ],
  'wallet.low': ['At least 80% of this period’s credits have been used. Arrange a top-up soon.', '本期积分已使用 80%，请及时补充积分。'],
  'wallet.interrupted': [
    'Failed calls and platform coordination assistance are never charged; interrupted requests are billed only for actual usage.',
    '调用失败和平台协作辅助不扣积分；中断的请求只按实际用量扣。',
  ],
  'wallet.off': ['Credit wallet billing is not enabled for this company.', '企业还没有开通积分钱包计费。'],
  'wallet.offHint': ['Contact your Kovra representative to enable or adjust a credit plan.', '需要开通或调整积分方案，请联系珂沃对接人。'],
} as const
