// What the panel shows while no call runs in it: before it, and when it has failed.
import type { ReactNode } from 'react'
import { IS_NATIVE_APP } from '@/core/device/surface'
import { useTranslate } from '@/core/i18n'
import { lookUp } from '@/core/rules/values'
import { useApp } from '@/core/stores/app'
import { useParticipants } from '@/core/stores/participants'
import { Button } from '@/ui/button'
import { IconMic, IconPhone, IconPhoneHangUp, IconWarning } from '@/ui/icons'
import { useEscapeToClose } from '@/ui/layers/escape-stack'
import { type BusyCallInfo, type LiveCallStoreSession, useLiveCall } from '../call/store'
import { headphonesKey, liveErrorKey, MIC_DENIED_KEYS, permissionHelpPlatform } from '../call-notices'
import { CallAgentAvatar } from './agent-avatar'

const { allow, close, endOther, openSettings, rechoose, retry, takeBack, takeOver } = useLiveCall.getState()

interface CardProps {
  mark: ReactNode
  title: string
  text: string
  hints?: (string | false | null | undefined)[]
  role?: 'status' | 'alert'
  children: ReactNode
}

function Card({ mark, title, text, hints = [], role, children }: CardProps) {
  return (
    <div className="kv-call-card">
      {mark}
      <div role={role}>
        <h2>{title}</h2>
        <p>{text}</p>
        {hints.map((hint) => hint && <small key={hint}>{hint}</small>)}
      </div>
      <div className="kv-actions">{children}</div>
    </div>
  )
}

function ContinueInText({ primary = true }) {
  const t = useTranslate()
  return (
    <Button variant={primary ? 'primary' : 'plain'} onClick={close}>
      {t('live.continueInText')}
    </Button>
  )
}

export function LiveCallStageCard({ session, mobile }: { session: LiveCallStoreSession; mobile: boolean }) {
  const t = useTranslate()
  const { stage, errorCode, agentName: name, busy, settings } = session
  useEscapeToClose(close, mobile || IS_NATIVE_APP)
  const mark = (
    <span className="kv-call-mark">
      <CallAgentAvatar agent={session} size={76} />
      {(stage === 'denied' || stage === 'error') && <IconWarning />}
    </span>
  )

  if (stage === 'denied') {
    return (
      <Card mark={mark} role="alert" title={t('live.denied.title')} text={t(MIC_DENIED_KEYS[permissionHelpPlatform()])}>
        {settings && (
          <Button variant="primary" onClick={openSettings}>
            {t('live.denied.openSettings')}
          </Button>
        )}
        <Button variant={settings ? 'plain' : 'primary'} onClick={allow}>
          {t('live.denied.retry')}
        </Button>
        <Button onClick={close}>{t('live.close')}</Button>
      </Card>
    )
  }
  if (stage === 'error' && busy) return <BusyCard mark={mark} busy={busy} />
  if (stage === 'error') {
    const canRechoose =
      !!session.choice?.scene && (errorCode === 'scene_unavailable' || errorCode === 'resume_unavailable')
    return (
      <Card mark={mark} role="alert" title={t('live.errTitle')} text={t(liveErrorKey(errorCode), { name })}>
        {canRechoose && (
          <Button variant="primary" onClick={rechoose}>
            {t('live.rechoose')}
          </Button>
        )}
        <ContinueInText primary={!canRechoose} />
      </Card>
    )
  }
  return (
    <Card
      mark={mark}
      title={t('live.intro.title', { name })}
      text={t('live.intro.body', { name })}
      hints={[t(headphonesKey(mobile))]}
    >
      {stage === 'intro' ? (
        <Button variant="primary" icon={<IconMic />} onClick={allow}>
          {t('live.intro.start')}
        </Button>
      ) : (
        <p role="status">{t('live.intro.requesting')}</p>
      )}
      {/* Also while waiting: a browser's question can stay unanswered for ever. */}
      <Button variant="ghost" onClick={close}>
        {t('live.intro.cancel')}
      </Button>
    </Card>
  )
}

function BusyCard({ mark, busy: { call, ending, ended } }: { mark: ReactNode; busy: BusyCallInfo }) {
  const t = useTranslate()
  const agentName = useParticipants(({ byId }) => byId[call?.agentId ?? '']?.name ?? '')
  const name = agentName || t('live.reason.agentFallback')
  const card = { mark, role: 'alert', title: t('live.errTitle') } as const
  const closeButton = (
    <Button variant="ghost" onClick={close}>
      {t('live.close')}
    </Button>
  )

  if (ended) {
    return (
      <Card {...card} text={t('live.busy.ended')}>
        <Button variant="primary" icon={<IconPhone />} onClick={retry}>
          {t('live.busy.callNow')}
        </Button>
        {closeButton}
      </Card>
    )
  }
  if (!call) {
    return (
      <Card {...card} text={t('live.err.caller_busy')} hints={[call === undefined && t('live.busy.loading')]}>
        <ContinueInText />
      </Card>
    )
  }
  const moveHere = () => {
    takeOver(agentName)
    useApp.getState().selectConversation(call.conversationId)
  }
  const hints = call.online
    ? [t('live.busy.whereOnline', { name }), t('live.busy.takeOverHint')]
    : [t('live.busy.where', { name })]
  return (
    <Card {...card} text={t('live.err.caller_busy')} hints={hints}>
      <Button variant="primary" disabled={ending} onClick={moveHere}>
        {t('live.busy.takeOver')}
      </Button>
      <Button icon={<IconPhoneHangUp />} busy={ending} onClick={endOther}>
        {t(ending ? 'live.busy.ending' : 'live.busy.end')}
      </Button>
      {closeButton}
    </Card>
  )
}

const LOST_TEXT_KEYS = {
  reconnect_failed: 'live.lostBody',
  protocol: 'live.protocol.body',
  forbidden: 'live.forbiddenBody',
} as const

export const lostTextKey = (code: string | undefined) => lookUp(LOST_TEXT_KEYS, code) ?? 'live.failedBody'

export function LiveCallLostView({ code }: { code: string | undefined }) {
  const t = useTranslate()
  if (code === 'replaced') {
    const mark = <IconPhone className="kv-call-sign kv-tone-gray" />
    return (
      <Card mark={mark} role="status" title={t('live.replaced.title')} text={t('live.replaced.body')}>
        <Button variant="primary" icon={<IconPhone />} onClick={takeBack}>
          {t('live.replaced.takeBack')}
        </Button>
        <Button onClick={close}>{t('live.close')}</Button>
        <small>{t('live.transferHint')}</small>
      </Card>
    )
  }
  return (
    <Card
      mark={<IconWarning className="kv-call-sign kv-tone-amber" />}
      role="alert"
      title={t(code === 'protocol' ? 'live.protocol.title' : 'live.conn.lost')}
      text={t(lostTextKey(code))}
    >
      <ContinueInText />
    </Card>
  )
}
