export default {
  'company.summaryTitle': ['Company overview', '企业概况'],
  'company.summaryHint': ['Read-only. Talk to your Kovra contact to change seats or top up credits.', '仅供查看。如需调整席位或补充积分，请联系珂沃对接人。'],
} as const
