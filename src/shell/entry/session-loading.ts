import type { Me } from '@/core/api/account/account'
import { applyMe } from '@/core/session/me'
import { getToken, onContextChange, PLACEHOLDER_USER, useSession } from '@/core/session/session'
import { errorStatus } from '@/core/transport/api-error'
import { http } from '@/core/transport/http'
import type { HandedToken } from './address'

export const authFailureKind = (error: unknown) => (errorStatus(error) === 401 ? 'signed-out' : 'retry')
export const authRetryDelay = (retries: number) => Math.min(30_000, 2000 * 2 ** Math.min(Math.max(retries, 0), 10))

interface Outcomes {
  onAnswer?(me: Me): void
  onRefusal?(): void
  onRetry?(): void
}

/** Asks whose token this is until the server says yes or no: an outage signs nobody out. Returns the way to stop. */
export function askWhoseToken(token: string, { onAnswer, onRefusal, onRetry }: Outcomes): () => void {
  let retries = 0
  let stopped = false
  let timer: ReturnType<typeof setTimeout> | undefined

  function stopWaiting() {
    clearTimeout(timer)
    window.removeEventListener('online', retry)
  }
  function retry() {
    stopWaiting()
    onRetry?.()
    void ask()
  }
  async function ask() {
    try {
      const me = await http<Me>('/auth/me', { headers: { authorization: `Bearer ${token}` } })
      if (!stopped) onAnswer?.(me)
    } catch (error) {
      if (stopped) return
      if (authFailureKind(error) === 'signed-out') return onRefusal?.()
      timer = setTimeout(retry, authRetryDelay(retries++))
      window.addEventListener('online', retry)
    }
  }

  void ask()
  return () => {
    stopped = true
    stopWaiting()
  }
}

let stopChecking: (() => void) | undefined

/** For a token that the server has just made. */
export function beginSession({ token, companyId }: HandedToken): void {
  stopChecking?.()
  useSession.getState().setSession(token, PLACEHOLDER_USER, companyId)
}

/** For a token out of a link, which may be stale or forged: it replaces a session only once it has proved good. */
export function offerSession(handed: HandedToken | null): void {
  if (!handed?.token) return
  if (getToken()) replaceOnceProved(handed)
  else beginSession(handed)
}

function replaceOnceProved(handed: HandedToken): void {
  stopChecking?.()
  stopChecking = askWhoseToken(handed.token, {
    onAnswer(me) {
      beginSession(handed)
      applyMe(me)
    },
  })
}

onContextChange(({ signedOut }) => signedOut && stopChecking?.())
