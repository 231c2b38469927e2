export default {
  'email.err.invalid_company_code': ['Use 1–32 lowercase letters, digits, or hyphens (no leading/trailing hyphen).', '请使用 1–32 个小写字母、数字或连字符，连字符不能放在开头或结尾。'],
  'email.err.company_code_taken': ['That company code is already in use.', '这个企业代码已被使用。'],
  'email.err.invalid_prefix': ['Use 1–32 lowercase letters, digits, or hyphens (no leading/trailing hyphen).', '请使用 1–32 个小写字母、数字或连字符，连字符不能放在开头或结尾。'],
  'email.err.reserved_prefix': ['That prefix is reserved; pick another.', '这个前缀是系统保留的，请换一个。'],
  'email.err.email_taken': ['That email address is already in use.', '这个邮箱地址已被使用。'],
  'email.err.email_not_configured': ['Email domain is not configured on this server.', '服务器还没有配置邮箱域名。'],
  'email.compose.to': ['To', '收件人'],
  'email.compose.attach': ['Attach', '附件'],
  'email.compose.discard': ['Discard', '放弃'],
  'email.compose.discardConfirm': ['Discard this email? What you wrote will be lost.', '放弃这封邮件？已写的内容不会保留。'],
  'email.compose.sent': ['Email sent', '邮件已发送'],
  'email.compose.remove': ['Remove {name}', '移除 {name}'],
} as const
