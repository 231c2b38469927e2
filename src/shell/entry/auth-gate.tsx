import { type ReactNode, useEffect, useLayoutEffect, useState } from 'react'
import { desktopBridge } from '@/core/device/bridge'
import { OAUTH_TOKEN_EVENT } from '@/core/device/window-events'
import { useBrandText } from '@/core/i18n'
import { lazyPiece } from '@/core/lazy-piece'
import { applyMe } from '@/core/session/me'
import { getToken, useSession } from '@/core/session/session'
import { askWhoseToken } from '@/core/session/whose-token'
import { useConnection } from '@/core/transport/socket'
import { WaitingPage } from '@/ui/entry-page'
import { takeHashToken } from './address'
import { offerSession } from './session-loading'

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

const expire = (token: string) => token === getToken() && useSession.getState().clear('expired')

/** A session that ends elsewhere, in another window say, only takes the socket away, which would be tried for ever. */
function useRevocationCheck(token: string | null) {
  const lost = useConnection((connection) => connection.lost)
  useEffect(() => {
    if (lost && token) return askWhoseToken(token, { onRefusal: () => expire(token) })
  }, [lost, token])
}

export function AuthGate({ signedOut = <SignInPage />, children }: { signedOut?: ReactNode; children: ReactNode }) {
  const t = useBrandText()
  const token = useSession((session) => session.token)
  const ready = useSession((session) => session.ready)
  const [retrying, setRetrying] = useState(false)
  useHandedSessions()
  useRevocationCheck(token)

  useEffect(() => {
    if (!token) return useSession.getState().markReady()
    return askWhoseToken(token, {
      onAnswer: (me) => token === getToken() && applyMe(me),
      onRefusal: () => expire(token),
      onRetry: () => setRetrying(true),
    })
  }, [token])

  if (!ready) return <WaitingPage text={t(retrying ? 'kovra.auth.reconnecting' : 'kovra.auth.loading')} />
  return token ? children : signedOut
}
