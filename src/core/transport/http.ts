import { kovraClientKind } from '../device/surface'
import { getLocale } from '../i18n'
import { getActiveCompanyId, getToken, useSession } from '../session/session'
import { readStored, writeStored } from '../storage'
import { apiErrorFrom } from './api-error'
import { API_BASE, adminServerOrigin } from './origin'

const CLIENT_VERSION = '1.0.69'

const DEV_MODE_KEY = 'mirvox.devtools.enabled'
const getDevModeEnabled = () => readStored(DEV_MODE_KEY) === '1'
export const setDevModeEnabled = (on: boolean) => writeStored(DEV_MODE_KEY, on ? '1' : null)

type HeaderMap = Record<string, string>
export type RequestOptions = Omit<RequestInit, 'headers'> & { headers?: HeaderMap }

/** Who asks, and in which language the server says why it refuses. */
export function sessionHeaders(): HeaderMap {
  const token = getToken()
  const companyId = getActiveCompanyId()
  return {
    'accept-language': getLocale(),
    ...(token && { authorization: `Bearer ${token}` }),
    ...(companyId && { 'x-company-id': companyId }),
  }
}

const devModeHeader = (): HeaderMap => (getDevModeEnabled() ? { 'x-mirvox-dev-mode': '1' } : {})

/** A hidden page draws no frame. */
const FRAME_AT_MOST_MS = 100
let frame: Promise<void> | undefined

/** What is asked from here on leaves once the next frame is drawn: a burst of requests and answers would make it late. */
export function drawFirst(): void {
  frame ??= new Promise<void>((resolve) => {
    requestAnimationFrame(() => setTimeout(resolve))
    setTimeout(resolve, FRAME_AT_MOST_MS)
  }).finally(() => {
    frame = undefined
  })
}

/** The answer as it is, whatever its status: for bytes in either direction. Never signs out. */
export async function httpRaw(path: string, options: RequestOptions = {}): Promise<Response> {
  const identity = { 'x-kovra-client': kovraClientKind(), 'x-kovra-version': CLIENT_VERSION }
  // What an operator enters about a company, such as a password, must reach the server that the console shows.
  const base = path.startsWith('/admin/') ? `${adminServerOrigin()}/api` : API_BASE
  const headers = { ...identity, ...sessionHeaders(), ...options.headers }
  if (frame) await frame
  return fetch(base + path, { ...options, headers })
}

/** A 401 ends the session only if it answers the current token: a late one must not end the next person's. */
export function expireSessionOn401(response: Response, sentToken: string | null): void {
  if (response.status === 401 && sentToken === getToken()) useSession.getState().clear('expired')
}

async function request<Answer>(path: string, options: RequestOptions): Promise<Answer> {
  const sentToken = getToken()
  const headers = { 'content-type': 'application/json', ...devModeHeader(), ...options.headers }
  const response = await httpRaw(path, { ...options, headers })
  if (response.ok) return response.json()
  if (!path.startsWith('/auth/')) expireSessionOn401(response, sentToken)
  throw await apiErrorFrom(response)
}

/** After this an answer that nobody has asked for is no longer news. */
const AHEAD_MS = 5000
const askedAhead = new Map<string, Promise<unknown>>()
let isAhead = false

/**
 * Sends requests while the code that wants their answers is still on its way. Each answer goes to the first who asks
 * the same for the same person and company.
 */
export function askAhead(ask: () => Promise<unknown>[]): void {
  isAhead = true
  for (const answer of ask()) answer.catch(() => {})
  isAhead = false
  setTimeout(forgetAhead, AHEAD_MS)
}

export const forgetAhead = () => askedAhead.clear()

export function http<Answer>(path: string, options: RequestOptions = {}): Promise<Answer> {
  if (options.method || !(isAhead || askedAhead.size)) return request(path, options)
  const subject = JSON.stringify([path, { ...sessionHeaders(), ...options.headers }])
  const answer = (askedAhead.get(subject) as Promise<Answer> | undefined) ?? request<Answer>(path, options)
  if (isAhead) askedAhead.set(subject, answer)
  else askedAhead.delete(subject)
  return answer
}

/** The HTML of an e-mail, or `null` when it has none. */
export async function fetchEmailHtml(messageId: string): Promise<string | null> {
  const response = await fetch(`${API_BASE}/email/${encodeURIComponent(messageId)}/html`, {
    headers: { ...sessionHeaders(), ...devModeHeader() },
  })
  if (response.status === 204) return null
  if (response.ok) return response.text()
  throw new Error((await response.text().catch(() => '')) || `${response.status} ${response.statusText}`)
}
