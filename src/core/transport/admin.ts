// The operators' API. It sends the token and nothing about a company or a client, and never retries.
import { fieldsOf, nonEmptyText, parseJsonRecord } from '../rules/values'
import { getToken } from '../session/session'
import { ApiError } from './api-error'
import { expireSessionOn401, type RequestOptions } from './http'
import { adminServerOrigin } from './origin'

const DETAIL_LIMIT = 200

/** The answer as it is, whatever its status. Never signs out. */
export function adminFetchRaw(path: string, init: RequestOptions = {}): Promise<Response> {
  const token = getToken()
  const headers = { ...(token && { authorization: `Bearer ${token}` }), ...init.headers }
  return fetch(`${adminServerOrigin()}/api/admin${path}`, { ...init, headers })
}

export async function ensureOk(response: Response): Promise<Response> {
  if (response.ok) return response
  const { status, statusText } = response
  const text = await response.text().catch(() => '')
  const { error, code } = fieldsOf(parseJsonRecord(text))
  const detail = nonEmptyText(error) ?? text.slice(0, DETAIL_LIMIT)
  const message = detail ? `${detail} (${status})` : `${status} ${statusText}`.trim()
  throw new ApiError(message, status, nonEmptyText(code) ?? undefined)
}

export async function adminRequest<Answer>(path: string, init: RequestOptions = {}): Promise<Answer> {
  const sentToken = getToken()
  const headers = { 'content-type': 'application/json', ...init.headers }
  const response = await adminFetchRaw(path, { ...init, headers })
  expireSessionOn401(response, sentToken)
  if (response.status === 401) throw new ApiError('signed out', 401)
  return (await ensureOk(response)).json()
}

export const jsonInit = (method: string, value?: object) => ({ method, body: value && JSON.stringify(value) })
