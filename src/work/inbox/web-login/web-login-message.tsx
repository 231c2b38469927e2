import { useEffect, useState } from 'react'
import { extendedApi } from '@/core/api/extended'
import type { WebLoginRequest } from '@/core/api/inbox/web-logins'
import { notifyWebLoginChanged, WEB_LOGIN_CHANGED_EVENT } from '@/core/device/window-events'
import { useTranslate } from '@/core/i18n'
import { useResource } from '@/core/resource'
import { urlHost } from '@/core/rules/addresses'
import { WEB_LOGIN_POLL_MS } from '@/core/rules/inbox/web-logins'
import { oneOf, stringOrEmpty } from '@/core/rules/values'
import type { Slots } from '@/core/slots'
import { refreshTodoBadges } from '@/core/stores/badges'
import { useParticipants } from '@/core/stores/participants'
import { usePoll } from '@/core/use-poll'
import { Button } from '@/ui/button'
import { IconCheck, IconLock } from '@/ui/icons'
import { WebLoginSessionDialog } from './session-dialog'

type MessageProps = Slots['WebLoginMessage']
type CardProps = MessageProps & { agentName?: string }

const useNameOf = (id: unknown) => useParticipants(({ byId }) => byId[stringOrEmpty(id)]?.name)

export function WebLoginMessage({ payload }: MessageProps) {
  const Form = payload.kind === 'web_login_done' ? DoneLine : WebLoginCard
  return <Form payload={payload} agentName={useNameOf(payload.agentId)} />
}

function DoneLine({ payload, agentName: agent = '' }: CardProps) {
  const t = useTranslate()
  const person = useNameOf(payload.by) ?? '—'
  const requestId = stringOrEmpty(payload.requestId)
  useEffect(() => notifyWebLoginChanged(requestId), [requestId])
  const outcome = oneOf(['cancelled', 'expired', 'withdrawn', 'superseded'] as const, payload.outcome, 'done')
  const host = urlHost(stringOrEmpty(payload.origin))
  return <p className="kv-system kv-notice">🔒 {t(`webLogin.${outcome}Line`, { person, agent, host })}</p>
}

function statusKey(login: WebLoginRequest | undefined) {
  if (!login) return 'webLogin.pending'
  if (login.status === 'pending' && login.needsDesktop) return 'webLogin.askedDesktop'
  if (login.status === 'cancelled' && login.outcome === 'withdrawn') return 'webLogin.withdrawn'
  return `webLogin.${login.status}` as const
}

const PILL_KEYS = {
  withdrawn: 'webLogin.pillWithdrawn',
  superseded: 'webLogin.pillSuperseded',
  done: 'webLogin.pillDone',
  cancelled: 'webLogin.pillCancelled',
  expired: 'webLogin.pillExpired',
} as const

function endOf(login: WebLoginRequest | undefined) {
  if (!login || login.status === 'pending' || login.status === 'active') return null
  return oneOf(['withdrawn', 'superseded'] as const, login.outcome, login.status)
}

function useWebLogin(id: string, paused: boolean) {
  const { data, status, reload } = useResource(`web-login:${id}`, () => extendedApi.webLogin(id))
  const hidden = status === 404
  const login = hidden ? undefined : data?.login
  usePoll(login !== undefined && !endOf(login) && !paused, WEB_LOGIN_POLL_MS, reload)
  useEffect(() => {
    const reloadIfMeant = ({ detail }: CustomEvent<string>) => detail === id && reload()
    window.addEventListener(WEB_LOGIN_CHANGED_EVENT, reloadIfMeant)
    return () => window.removeEventListener(WEB_LOGIN_CHANGED_EVENT, reloadIfMeant)
  }, [id, reload])
  return { login, hidden, reload }
}

function WebLoginCard({ payload, agentName }: CardProps) {
  const t = useTranslate()
  const id = stringOrEmpty(payload.requestId)
  const [origin, title, reason] = [payload.origin, payload.title, payload.reason].map(stringOrEmpty)
  const host = urlHost(origin)
  const [signingIn, setSigningIn] = useState(false)
  const { login, hidden, reload } = useWebLogin(id, signingIn)
  const person = useNameOf(login?.status === 'active' ? login.openedBy : login?.finishedBy) ?? '—'
  const status = t(hidden ? 'webLogin.hidden' : statusKey(login), { person })
  const end = endOf(login)

  function closeDialog() {
    setSigningIn(false)
    reload()
    refreshTodoBadges()
  }

  if (end && !signingIn) {
    return (
      <p className={`kv-login-pill ${end === 'done' ? 'kv-tone-green' : 'kv-tone-gray'}`} title={status}>
        {end === 'done' ? <IconCheck /> : <IconLock />}
        {t(PILL_KEYS[end], { host })}
      </p>
    )
  }

  return (
    <div className="kv-card kv-request-card">
      <b title={origin}>
        <IconLock />
        {agentName ? t('webLogin.cardTitle', { agent: agentName, host }) : t('webLogin.cardNoAgent', { host })}
      </b>
      {reason && <p className="kv-inbox-text">{reason}</p>}
      {title && <p className="kv-hint">{`${title} · ${origin}`}</p>}
      <p className="kv-secondary">{status}</p>
      {login?.canOpen && (
        <div className="kv-actions">
          <Button variant="primary" onClick={() => setSigningIn(true)}>
            {t(login.status === 'active' ? 'webLogin.reopen' : 'webLogin.open')}
          </Button>
        </div>
      )}
      {signingIn && <WebLoginSessionDialog id={id} agentName={agentName} onClose={closeDialog} />}
    </div>
  )
}
