import { useEffect, useState } from 'react'
import { IS_COARSE_POINTER } from '@/core/device/screen'
import { useTranslate } from '@/core/i18n'
import { Button, Spinner } from '@/ui/button'
import { cssVars } from '@/ui/css-vars'
import { isScaled } from '../input/touch-rules'
import type { WithSession } from '../use-desktop-session'
import { TrackpadCursor } from './touch-controls'
import { SingleAppBanner } from './view-target'
import './desktop.css'

const SLOW_AFTER_MS = 8000

const FAILURE_TEXTS = {
  dropped: ['desktop.failDropped', 'desktop.failDroppedHint'],
  unavailable: ['desktop.failUnavailable', 'desktop.failUnavailableHint'],
  unreachable: ['desktop.failUnreachable', 'desktop.failUnreachableHint'],
} as const

function DesktopConnectingOverlay({ session: { backdrop, reconnecting } }: WithSession) {
  const t = useTranslate()
  const [isSlow, setSlow] = useState(false)
  useEffect(() => {
    const timer = setTimeout(() => setSlow(true), SLOW_AFTER_MS)
    return () => clearTimeout(timer)
  }, [])
  return (
    <div role="status" className="kv-remote-cover">
      {backdrop && <img src={backdrop} alt="" />}
      <Spinner />
      <b>{t(reconnecting ? 'desktop.reconnecting' : 'desktop.connecting')}</b>
      {isSlow && <p>{t('desktop.connectingSlow')}</p>}
    </div>
  )
}

function DesktopFailureOverlay({ session: { failed, connecting, mode, busy, retry } }: WithSession) {
  const t = useTranslate()
  if (!failed || connecting || mode) return null
  const [title, hint] = FAILURE_TEXTS[failed]
  return (
    <div role="alert" className="kv-remote-cover">
      <b>{t(title)}</b>
      <p>{t(hint)}</p>
      <Button variant="primary" disabled={busy} onClick={retry}>
        {t('desktop.retry')}
      </Button>
    </div>
  )
}

/** The live picture, and what covers it. It stays mounted while `hidden`, since a connect needs its host. */
export function DesktopPicture({ session, hidden }: WithSession & { hidden?: boolean }) {
  const t = useTranslate()
  const { frame, touchViewport, zoomed, connecting, control, clipboardTransfer } = session
  const { scale, tx, ty } = touchViewport
  const transform = isScaled(touchViewport) ? `translate(${tx}px, ${ty}px) scale(${scale})` : undefined
  return (
    <div
      ref={session.gestureBox}
      className="kv-remote-picture"
      hidden={hidden}
      data-mode={connecting ? undefined : (session.mode ?? undefined)}
      data-zoomed={zoomed || undefined}
      data-touch={IS_COARSE_POINTER || undefined}
      style={cssVars({ ratio: `${frame.width / frame.height}` })}
    >
      <div style={{ transform }}>
        <div ref={session.screen} className="kv-remote-host" />
        <TrackpadCursor session={session} />
      </div>
      {(connecting || !control) && <DesktopConnectingOverlay key={connecting} session={session} />}
      {clipboardTransfer && (
        <p role="status" className="kv-remote-transfer">
          <Spinner />
          {t(clipboardTransfer === 'uploading' ? 'desktop.pastingImage' : 'desktop.pullingClipboardImage')}
        </p>
      )}
      <SingleAppBanner session={session} />
      <DesktopFailureOverlay session={session} />
    </div>
  )
}
