import { translate } from '../i18n'
import { fieldsOf, isString, parseJsonRecord } from '../rules/values'

/** The server answered, and said no. */
export class ApiError extends Error {
  override readonly name = 'ApiError'

  constructor(
    message: string,
    readonly status: number,
    readonly code?: string,
  ) {
    super(message)
  }
}

/** The server's code of a failure, if it gave one. */
export const errorCode = (error: unknown) => (error instanceof ApiError ? error.code : undefined)
/** The status of a failure; nothing when no answer came. */
export const errorStatus = (error: unknown) => (error instanceof ApiError ? error.status : undefined)

/** The server refused for good. After any other failure the request may have arrived, or may succeed later. */
export function isDefinitiveFailure(error: unknown): boolean {
  const status = errorStatus(error) ?? 0
  return status >= 400 && status < 500 && ![408, 425, 429].includes(status)
}

/** The codes whose text comes from the catalogue instead of the server. */
const UpstreamErrorCodes = [
  'org_scope_denied',
  'work_item_terminal',
  'work_item_transition_invalid',
  'work_item_control_required',
  'work_item_paused',
  'work_item_not_paused',
  'work_item_not_found',
  'work_item_owner_forbidden',
  'approval_required',
  'approval_pending',
  'approval_not_pending',
  'approval_expired',
  'approval_forbidden',
  'approval_not_found',
  'approval_mismatch',
  'question_pending',
  'budget_exceeded',
  'budget_forbidden',
  'project_archived',
  'conversation_archived',
  'owner_must_transfer',
  'not_group_manager',
  'owner_must_be_member',
  'membership_changed',
  'not_a_member',
  'computer_unavailable',
  'computer_timeout',
  'employee_busy',
  'not_supported',
  'computer_waking',
] as const

export function upstreamErrorKey(code: string | undefined) {
  const known = UpstreamErrorCodes.find((each) => each === code)
  return known && (`upstream.err.${known}` as const)
}

const DETAIL_LIMIT = 200

function formatHttpError({ status, statusText }: Response, detail: string, code?: string): string {
  const key = upstreamErrorKey(code)
  if (key) return translate(key)
  return detail ? `${detail.slice(0, DETAIL_LIMIT)} (${status})` : `${status} ${statusText}`.trim()
}

export async function apiErrorFrom(response: Response): Promise<ApiError> {
  const text = await response.text().catch(() => '')
  const { error, message, code: given } = fieldsOf(parseJsonRecord(text))
  const detail = [error, message].find(isString) ?? text
  const code = isString(given) ? given : undefined
  return new ApiError(formatHttpError(response, detail, code), response.status, code)
}
