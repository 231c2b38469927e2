export default {
  'billing.err.insufficient_credits': ['The company is out of credits; calls are paused. Please contact your company admin.', '企业积分已用完，暂时不能通话，可以找企业管理员充值。'],
  'billing.err.interview_quota_exhausted': ["This month's interview minutes are used up. Please contact Kovra.", '本月的访谈额度已用完，请联系珂沃。'],
} as const
