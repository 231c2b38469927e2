export default {
  'waitlist.suspendedTitle': ['Your account is suspended', '账号已被停用'],
  'waitlist.suspendedBody': ['Access for {email} has been temporarily disabled by a Kovra administrator.', '珂沃管理员已暂停 {email} 的访问权限。'],
  'waitlist.suspendedEmailFallback': ['your account', '此账号'],
  'waitlist.suspendedReasonLabel': ['Reason from the admin', '管理员说明的原因'],
  'waitlist.suspendedFooter': [
    'If you think this is a mistake, reply to your most recent message from us, or reach out to your workspace owner.',
    '如果认为停用有误，请回复我们最近发来的邮件，或联系企业所有者。',
  ],
  'waitlist.suspendedDone': ['Done', '知道了'],
  'waitlist.confirmedTitle': ['You’re on the waitlist', '已加入等候名单'],
  'waitlist.confirmedBody': ['We saved {email} and will let you know the moment your account is ready. No further action needed.', '我们已记下 {email}，账号开通后会第一时间通知您，无需其他操作。'],
  'waitlist.confirmedEmailFallback': ['your email', '您的邮箱'],
  'waitlist.confirmedFooter': ['Want to get a head start? {link} — you’ll be one click from your workspace the second you’re approved.', '想提前准备？{link} —— 通过审批后您即可一键直达工作区。'],
  'waitlist.confirmedDone': ['Done', '知道了'],
} as const
