export default {
  'privacy.title': ['Account and privacy', '账号与隐私'],
  'privacy.enterprise': [
    'Your company provides this account and manages the work data in it. For questions about that data, ask a company admin.',
    '此账号由所在企业开通，其中的工作数据由企业管理。如对这些数据有疑问，请联系企业管理员。',
  ],
  'privacy.scope': [
    'You can ask us to delete your personal account here. This covers your sign-in and personal profile; it doesn’t delete the company or its shared work records.',
    '可以在这里申请注销个人账号。注销只涉及登录信息和个人资料，不会删除企业及其共享的工作记录。',
  ],
  'privacy.loading': ['Checking your request status…', '正在查询申请状态…'],
  'privacy.failed': ['That didn’t go through. Check your connection and try again.', '操作没有成功，请检查网络后重试。'],
  'privacy.refresh': ['Refresh status', '刷新状态'],
  'privacy.pending': ['We’ve received your deletion request', '注销申请已提交'],
  'privacy.processing': [
    'The platform normally processes requests within 7 business days and confirms completion with you. Your account remains available while the request is pending. Any necessary ownership handover is coordinated separately.',
    '平台预计在 7 个工作日内处理，并向您确认完成结果。处理期间账号仍可使用；如需企业所有权交接，平台会另行协调。',
  ],
  'privacy.reference': ['Request number: {id}', '申请编号：{id}'],
  'privacy.owner': [
    'You own {companies}. Ownership has to be handed over before your account is deleted; you can still send the request now.',
    '此账号是 {companies} 的所有者，注销前需要先交接所有权。现在仍可提交申请。',
  ],
  'privacy.verify': ['To confirm it’s you, we’ll send a code to {email}.', '为确认是本人操作，验证码将发送到 {email}。'],
  'privacy.code': ['Six-digit code', '六位验证码'],
  'privacy.send': ['Send code', '获取验证码'],
  'privacy.resend': ['Resend code', '重新发送'],
  'privacy.sent': ['Code sent. Check your inbox.', '验证码已发送，请查收邮件。'],
  'privacy.confirm': ['I want to delete my personal account and understand that this can’t be undone once it’s completed.', '我确认申请注销个人账号，并了解注销完成后无法恢复。'],
  'privacy.busy': ['Sending…', '提交中…'],
  'privacy.submit': ['Request account deletion', '提交注销申请'],
  'privacy.invalidCode': ['The code is invalid or expired. Request a new code.', '验证码不正确或已过期，请重新获取。'],
  'privacy.rateLimited': ['Too many attempts. Please try again in a few minutes.', '操作过于频繁，请过几分钟再试。'],
} as const
