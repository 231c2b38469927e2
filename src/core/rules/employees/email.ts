import { keyOfCode } from '../values'

const EMAIL_ERRORS = [
  'invalid_company_code',
  'company_code_taken',
  'invalid_prefix',
  'reserved_prefix',
  'email_taken',
  'email_not_configured',
] as const

export const emailErrorKey = (code: unknown) => keyOfCode('email.err.', EMAIL_ERRORS, code)
