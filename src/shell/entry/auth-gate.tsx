import { type ReactNode, useEffect, useLayoutEffect, useState } from 'react'
import { desktopBridge } from '@/core/device/bridge'
import { OAUTH_TOKEN_EVENT } from '@/core/device/window-events'
import { useBrandText } from '@/core/i18n'
import { lazyPiece } from '@/core/lazy-piece'
import { applyMe } from '@/core/session/me'
import { getToken, useSession } from '@/core/session/session'
import { takeHashToken } from './address'
import { WaitingPage } from './entry-page'
import { askWhoseToken, offerSession } from './session-loading'

const SignInPage = lazyPiece(async () => (await import('./sign-in-page')).SignInPage)

/** A session may arrive ready-made: in the address, from the desktop app, or by the phone app's deep link. */
function useHandedSessions() {
  useLayoutEffect(() => {
    const takeFromAddress = () => offerSession(takeHashToken())
    takeFromAddress()
    window.addEventListener(OAUTH_TOKEN_EVENT, takeFromAddress)
    const stopHearingApp = desktopBridge()?.auth?.onToken?.(offerSession)
    return () => {
      window.removeEventListener(OAUTH_TOKEN_EVENT, takeFromAddress)
      stopHearingApp?.()
    }
  }, [])
}

export function AuthGate({ signedOut = <SignInPage />, children }: { signedOut?: ReactNode; children: ReactNode }) {
  const t = useBrandText()
  const token = useSession((session) => session.token)
  const ready = useSession((session) => session.ready)
  const [retrying, setRetrying] = useState(false)
  useHandedSessions()

  useEffect(() => {
    const { markReady, clear } = useSession.getState()
    if (!token) return markReady()
    return askWhoseToken(token, {
      onAnswer: (me) => token === getToken() && applyMe(me),
      onRefusal: () => token === getToken() && clear('expired'),
      onRetry: () => setRetrying(true),
    })
  }, [token])

  if (!ready) return <WaitingPage text={t(retrying ? 'kovra.auth.reconnecting' : 'kovra.auth.loading')} />
  return token ? children : signedOut
}
