import type { User } from '@/core/api/account/account'
import { toastLoadFailure } from '@/core/lazy-piece'
import { applyMe } from '@/core/session/me'
import { getToken, onContextChange, PLACEHOLDER_USER, type Session, useSession } from '@/core/session/session'
import { askWhoseToken } from '@/core/session/whose-token'
import type { HandedToken } from './address'

let stopChecking: (() => void) | undefined

/** For a token that the server has just made. */
export function beginSession({ token, companyId }: HandedToken): void {
  stopChecking?.()
  useSession.getState().setSession(token, PLACEHOLDER_USER, companyId)
}

/**
 * For a session out of a link, which anyone can write: it replaces a session only once it has proved good, and another
 * person's only if they say so. Otherwise they would work on in a stranger's account.
 */
export function offerSession(handed: HandedToken | null): void {
  if (!handed?.token) return
  if (getToken()) replaceOnceProved(handed)
  else beginSession(handed)
}

function replaceOnceProved(handed: HandedToken): void {
  stopChecking?.()
  let isWanted = true
  const stopAsking = askWhoseToken(handed.token, {
    async onAnswer(me) {
      if (!(await mayReplaceSession(me.user)) || !isWanted) return
      beginSession(handed)
      applyMe(me)
    },
  })
  stopChecking = () => {
    isWanted = false
    stopAsking()
  }
}

async function mayReplaceSession(offered: User): Promise<boolean> {
  const current = await signedInUser()
  if (!current || current.id === offered.id) return true
  try {
    return await (await import('./account-switch')).askToSwitchAccount(current, offered)
  } catch (error) {
    toastLoadFailure(error)
    return false
  }
}

/** Who is signed in, as soon as the server has named them; nobody if their session turns out to have ended. */
function signedInUser(): Promise<User | null> {
  return new Promise((resolve) => {
    const stop = useSession.subscribe(look)
    function look({ token, user }: Pick<Session, 'token' | 'user'>) {
      if (token && !user?.id) return
      stop()
      resolve(user)
    }
    look(useSession.getState())
  })
}

onContextChange(({ signedOut }) => signedOut && stopChecking?.())
