import { useState } from 'react'
import { IS_COARSE_POINTER } from '@/core/device/screen'
import { useTranslate } from '@/core/i18n'
import { useParticipants } from '@/core/stores/participants'
import { Avatar } from '@/ui/avatars/avatar'
import { Badge } from '@/ui/badge'
import { Button } from '@/ui/button'
import { ModalDialog } from '@/ui/layers/modal-dialog'
import { quietly } from '../desktop-session'
import type { WithSession } from '../use-desktop-session'

export function DesktopStatusBadges({ session, compact }: WithSession & { compact?: boolean }) {
  const t = useTranslate()
  const { control, mine, someoneElse, attention, watchers, mode, route, frame } = session
  const fact = { tone: 'gray', compact } as const
  if (session.outOfReach)
    return (
      <Badge {...fact} dot>
        {t('presence.offline')}
      </Badge>
    )
  return (
    <>
      {control && (
        <Badge tone={mine ? 'amber' : someoneElse ? 'gray' : 'blue'} dot compact={compact}>
          {t(mine ? 'desktop.byYou' : someoneElse ? 'desktop.byOther' : 'desktop.byEmployee')}
        </Badge>
      )}
      {attention && (
        <Badge tone="red" dot compact={compact}>
          {t('desktop.attention')}
        </Badge>
      )}
      {watchers.length > 0 && (
        <Badge {...fact} title={watchers.join('、')}>
          {t('desktop.watchers', { count: watchers.length })}
        </Badge>
      )}
      {mode && route === 'relay' && <Badge {...fact}>{t('desktop.routeRelay')}</Badge>}
      {mode && !IS_COARSE_POINTER && <Badge {...fact}>{`${frame.width}×${frame.height}`}</Badge>}
    </>
  )
}

/** It offers its buttons whatever the person's right; the server says what they may not do. */
export function DesktopControlPill({ session, name, agentId }: WithSession & { name?: string; agentId?: string }) {
  const t = useTranslate()
  const { control, controllerName, mine, someoneElse, attention, mode, busy } = session
  const holder = useParticipants(({ byId }) => byId[control?.controllerUserId ?? agentId ?? ''])
  if (!control) return null

  const needsPerson = attention && !mine
  function text() {
    const employee = { name: name ?? t('desktop.pillEmployee') }
    if (needsPerson) return t('desktop.pillAttention')
    if (!someoneElse) return mine ? t('desktop.pillMine', employee) : t('desktop.pillAgent', employee)
    return controllerName ? t('desktop.pillOtherNamed', { name: controllerName }) : t('desktop.pillOther')
  }
  const offer = (label: string, onClick: () => void, variant: 'primary' | 'plain' = 'primary') => (
    <Button variant={variant} disabled={busy} onClick={onClick}>
      {label}
    </Button>
  )
  const release = () => quietly(session.release())

  return (
    <div className="kv-remote-pill" data-attention={needsPerson || undefined}>
      {holder && <Avatar p={holder} size={28} />}
      <span role="status">{text()}</span>
      {!mine && !someoneElse && offer(t('desktop.take'), session.take)}
      {someoneElse && offer(t('desktop.takeOver'), session.takeOver)}
      {someoneElse && offer(t('desktop.forceRelease'), release, 'plain')}
      {mine && mode === 'view' && offer(t('desktop.resume'), session.resume, 'plain')}
      {mine && offer(t('desktop.release'), release)}
    </div>
  )
}

export function DesktopHint({ session: { attention, mine, someoneElse, error, notice } }: WithSession) {
  const t = useTranslate()
  const [isExpanded, setExpanded] = useState(!IS_COARSE_POINTER)
  function hint() {
    if (someoneElse) return t('desktop.hintOther')
    if (attention) return t('desktop.hintAttention')
    if (mine) return t(IS_COARSE_POINTER ? 'desktop.hintMineTouch' : 'desktop.hintMine')
    return t('desktop.hint')
  }
  return (
    <div className="kv-remote-hint">
      {isExpanded || attention ? (
        <p className="kv-hint">{hint()}</p>
      ) : (
        <Button variant="ghost" size="small" onClick={() => setExpanded(true)}>
          {t('desktop.showHint')}
        </Button>
      )}
      {error && (
        <p role="alert" className="kv-error">
          {error}
        </p>
      )}
      <p role="status" className="kv-remote-notice">
        {notice}
      </p>
    </div>
  )
}

export function TakeOverDialog({ session }: WithSession) {
  const t = useTranslate()
  if (!session.askTakeOver) return null
  const answers = (
    <>
      <Button onClick={session.cancelTakeOver}>{t('desktop.cancel')}</Button>
      <Button variant="primary" data-autofocus disabled={session.busy} onClick={session.confirmTakeOver}>
        {t('desktop.takeOver')}
      </Button>
    </>
  )
  return (
    <ModalDialog
      role="alertdialog"
      className="kv-control-dialog"
      title={t('desktop.confirmTakeOverTitle')}
      width={440}
      footer={answers}
      onClose={session.cancelTakeOver}
    >
      <p className="kv-prompt-message">
        {t('desktop.confirmTakeOverBody', { name: session.controllerName ?? t('desktop.colleague') })}
      </p>
    </ModalDialog>
  )
}
