import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { api } from '@/core/api'
import { useBrandText } from '@/core/i18n'
import { errorCode, errorStatus } from '@/core/transport/api-error'
import { Button } from '@/ui/button'
import { Card } from '@/ui/card'
import { EntryPage, PrimaryActionButton } from '@/ui/entry-page'
import type { LoginLink } from '../entry/address'
import { authErrorMessage } from '../entry/auth-errors'
import { offerSession } from '../entry/session-loading'

interface LoginLinkScreenProps {
  link: LoginLink
  onDone(): void
  onFailed(): void
}

export function LoginLinkScreen({ link, onDone, onFailed }: LoginLinkScreenProps) {
  const t = useBrandText()
  const [failure, setFailure] = useState<{ error: unknown } | null>(null)

  async function redeem() {
    setFailure(null)
    try {
      offerSession(await api.kovraRedeemLoginLink(link).finally(link.clear))
      onDone()
    } catch (error) {
      setFailure({ error })
    }
  }

  // A link works once, and React may start an effect twice.
  const started = useRef(false)
  const redeemOnce = useEffectEvent(() => {
    if (!started.current) void redeem()
    started.current = true
  })
  useEffect(() => redeemOnce(), [])

  // Only a link that the server doesn't know, any more, is spent. After any other failure it may still work.
  const isSettled = errorStatus(failure?.error) === 400 || errorCode(failure?.error) === 'account_suspended'
  const mayStillWork = failure && !isSettled
  return (
    <EntryPage logoSize={64}>
      <Card className="kv-entry-card">
        <p role="status">
          {failure ? authErrorMessage(failure.error, t, 'kovra.auth.linkExpired') : t('kovra.auth.linkSigningIn')}
        </p>
        {mayStillWork && <PrimaryActionButton onClick={redeem}>{t('kovra.shell.retry')}</PrimaryActionButton>}
        {failure && (
          <Button variant={mayStillWork ? 'ghost' : 'primary'} size="wide" onClick={onFailed}>
            {t('kovra.auth.signIn')}
          </Button>
        )}
      </Card>
    </EntryPage>
  )
}
