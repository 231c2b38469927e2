import { useEffect, useRef, useState } from 'react'
import { api } from '@/core/api'
import { useBrandText } from '@/core/i18n'
import { errorCode } from '@/core/transport/api-error'
import { Card } from '@/ui/card'
import { EntryPage, PrimaryActionButton } from '@/ui/entry-page'
import type { LoginLink } from '../entry/address'
import { isUnreachable } from '../entry/auth-errors'
import { beginSession } from '../entry/session-loading'

function failureKey(error: unknown) {
  if (errorCode(error) === 'account_suspended') return 'kovra.auth.suspended'
  return isUnreachable(error) ? 'kovra.auth.unreachable' : 'kovra.auth.linkExpired'
}

interface LoginLinkScreenProps {
  link: LoginLink
  onDone(): void
  onFailed(): void
}

export function LoginLinkScreen({ link, onDone, onFailed }: LoginLinkScreenProps) {
  const t = useBrandText()
  const [failure, setFailure] = useState<ReturnType<typeof failureKey> | null>(null)
  // A link works once, and React may start an effect twice.
  const started = useRef(false)

  useEffect(() => {
    if (started.current) return
    started.current = true
    api
      .kovraRedeemLoginLink(link)
      .finally(link.clear)
      .then(beginSession)
      .then(onDone, (error) => setFailure(failureKey(error)))
  }, [link, onDone])

  return (
    <EntryPage logoSize={64}>
      <Card className="kv-entry-card">
        <p role="status">{t(failure ?? 'kovra.auth.linkSigningIn')}</p>
        {failure && <PrimaryActionButton onClick={onFailed}>{t('kovra.auth.signIn')}</PrimaryActionButton>}
      </Card>
    </EntryPage>
  )
}
