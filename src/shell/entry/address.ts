// What the address that opened the page may carry. Anyone can write one: text that can't be decoded is no link.
import { readStored, writeStored } from '@/core/storage'

const PENDING_INVITE_KEY = 'mirvox.pending-invite'

const query = () => new URLSearchParams(location.search)
const fragment = () => new URLSearchParams(location.hash.slice(1))

function decoded(text: string | null | undefined): string | null {
  try {
    return decodeURIComponent(text ?? '') || null
  } catch {
    return null
  }
}

const segmentAfter = (word: string) => decoded(new RegExp(`^/${word}/([^/]+)/?$`).exec(location.pathname)?.[1])

function without(parameters: URLSearchParams, sign: '?' | '#', ...names: string[]): string {
  for (const name of names) parameters.delete(name)
  return String(parameters) && sign + parameters
}

function rewrite({ path = location.pathname, search = location.search, hash = '' } = {}): void {
  try {
    // With the origin, since a path that begins with two slashes would be read as another host.
    history.replaceState(history.state, '', location.origin + path + search + hash)
  } catch {}
}

export const isPlatformConsoleUrl = () =>
  location.hostname.startsWith('admin.') || location.pathname.startsWith('/admin')

export interface LoginLink {
  credential: string
  email: string
  clear(): void
}

function readLoginLink(): LoginLink | null {
  const credential = segmentAfter('login')
  const email = decoded(query().get('e') || query().get('email'))
  return credential && email ? { credential, email, clear: () => rewrite({ path: '/', search: '' }) } : null
}

export interface HandedToken {
  token: string
  companyId?: string | null
}

export function takeHashToken(): HandedToken | null {
  const { token, companyId } = Object.fromEntries(fragment())
  if (!token) return null
  rewrite()
  return { token, companyId: companyId || null }
}

/** Why a sign-in elsewhere failed. It is only ever shown as text. */
export function readHashError(): string | null {
  const error = fragment().get('error')
  return decoded(error) ?? error
}

export interface WaitlistNotice {
  email: string | null
}

function takeWaitlistNotice(): WaitlistNotice | null {
  const inQuery = query().get('waitlist') === '1'
  const carrier = inQuery ? query() : fragment()
  if (carrier.get('waitlist') !== '1') return null
  rewrite(inQuery ? { search: without(query(), '?', 'waitlist', 'email') } : {})
  return { email: carrier.get('email') }
}

export interface SuspendedNotice {
  email: string | null
  reason: string | null
}

function takeSuspendedNotice(): SuspendedNotice | null {
  const notice = fragment()
  if (notice.get('suspended') !== '1') return null
  rewrite()
  return { email: notice.get('email'), reason: notice.get('reason') }
}

interface InviteLink {
  token: string
  clear(): void
}

function parseInviteLink(): InviteLink | null {
  const forms: [token: string | null, clear: () => void][] = [
    [segmentAfter('invite'), () => rewrite({ path: '/', hash: location.hash })],
    [decoded(fragment().get('invite')), () => rewrite({ hash: without(fragment(), '#', 'invite') })],
    [decoded(query().get('invite')), () => rewrite({ search: without(query(), '?', 'invite'), hash: location.hash })],
  ]
  for (const [token, clear] of forms) if (token) return { token, clear }
  return null
}

const savePendingInvite = (token: string) => writeStored(PENDING_INVITE_KEY, token)
const readPendingInvite = () => readStored(PENDING_INVITE_KEY)
export const clearPendingInvite = () => writeStored(PENDING_INVITE_KEY, null)

/** An invitation leaves the address and waits on the device, so that it survives a sign-in and a reload. */
function takeInvite(): string | null {
  const link = parseInviteLink()
  if (!link) return readPendingInvite()
  savePendingInvite(link.token)
  link.clear()
  return link.token
}

/** Reading cleans the address, so this is done once, and in this order. */
export const takeArrival = () => ({
  waitlist: takeWaitlistNotice(),
  suspended: takeSuspendedNotice(),
  loginLink: readLoginLink(),
  inviteToken: takeInvite(),
})
