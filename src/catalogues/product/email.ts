export default {
  'email.err.invalid_company_code': ['Use 1–32 lowercase letters, digits, or hyphens (no leading/trailing hyphen).', '??'],
  'email.err.company_code_taken': ['That company code is already in use.', '??'],
  'email.err.invalid_prefix': ['Use 1–32 lowercase letters, digits, or hyphens (no leading/trailing hyphen).', '??'],
  'email.err.reserved_prefix': ['That prefix is reserved; pick another.', '??'],
  'email.err.email_taken': ['That email address is already in use.', '??'],
  'email.err.email_not_configured': ['Email domain is not configured on this server.', '??'],
} as const
