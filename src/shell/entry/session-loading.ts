import { applyMe } from '@/core/session/me'
import { getToken, onContextChange, PLACEHOLDER_USER, useSession } from '@/core/session/session'
import { askWhoseToken } from '@/core/session/whose-token'
import type { HandedToken } from './address'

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
