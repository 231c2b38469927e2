import { isNetworkFailure } from '@/core/errors'
import type { BrandText } from '@/core/i18n'
import { lookUp } from '@/core/rules/values'
import { errorCode, errorStatus } from '@/core/transport/api-error'

const CODE_KEYS = {
  login_rate_limited: 'kovra.auth.rateLimited',
  email_login_disabled: 'kovra.auth.disabled',
  account_suspended: 'kovra.auth.suspended',
} as const

/** Nothing that the person did is at fault. */
function isUnreachable(error: unknown): boolean {
  const status = errorStatus(error)
  return status ? status >= 500 : isNetworkFailure(error)
}

export function authErrorMessage(
  error: unknown,
  t: BrandText,
  fallback: 'kovra.auth.emailInvalid' | 'kovra.auth.codeInvalid' | 'kovra.auth.linkExpired',
): string {
  return t(lookUp(CODE_KEYS, errorCode(error)) ?? (isUnreachable(error) ? 'kovra.auth.unreachable' : fallback))
}
