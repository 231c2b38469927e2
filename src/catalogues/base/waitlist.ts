export default {
  'waitlist.suspendedTitle': ['Your account is suspended', '??'],
  'waitlist.suspendedBody': ['Access for {email} has been temporarily disabled by a Kovra administrator.', '?? {email}'],
  'waitlist.suspendedEmailFallback': ['your account', '??'],
  'waitlist.suspendedReasonLabel': ['Reason from the admin', '??'],
  'waitlist.suspendedFooter': ['If you think this is a mistake, reply to your most recent message from us, or reach out to your workspace owner.', '??'],
  'waitlist.suspendedDone': ['Done', '??'],
  'waitlist.confirmedTitle': ['You’re on the waitlist', '??'],
  'waitlist.confirmedBody': ['?? {email}', '?? {email}'],
  'waitlist.confirmedEmailFallback': ['your email', '??'],
  'waitlist.confirmedFooter': ['Want to get a head start? {link} — you’ll be one click from your workspace the second you’re approved.', '想提前准备？{link} —— 通过审批后您即可一键直达工作区。'],
  'waitlist.confirmedDone': ['Done', '??'],
} as const
