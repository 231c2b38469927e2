// What stands in for a mouse and for the keys that a phone's keyboard lacks.
import { IS_COARSE_POINTER } from '@/core/device/screen'
import { useTranslate } from '@/core/i18n'
import { Button } from '@/ui/button'
import { Keysym } from '../input/keys'
import { isZoomedIn } from '../input/touch-rules'
import type { WithSession } from '../use-desktop-session'
import { PictureButton } from './picture-button'

const SPECIAL_KEYS = [
  ['desktop.keyEnter', Keysym.Return, 'Enter'],
  ['desktop.keyEsc', Keysym.Escape, 'Escape'],
  ['desktop.keyTab', Keysym.Tab, 'Tab'],
  ['desktop.keyBackspace', Keysym.BackSpace, 'Backspace'],
] as const

const SENSITIVITY_KEYS = {
  slow: 'desktop.sensitivitySlow',
  normal: 'desktop.sensitivityNormal',
  fast: 'desktop.sensitivityFast',
} as const

/** A share of the canvas, which stands in the middle of its host, as a place in that host. */
const along = (share: number, canvasSide: number | undefined) =>
  canvasSide ? `calc(50% + ${(share - 0.5) * canvasSide}px)` : `${share * 100}%`

export function TrackpadCursor({ session }: WithSession) {
  const { mode, pointerMode, cursor, cursorPulse, dragging, touchViewport } = session
  if (!IS_COARSE_POINTER || mode !== 'control' || pointerMode !== 'trackpad') return null
  const canvas = session.canvas()
  const place = { left: along(cursor.x, canvas?.offsetWidth), top: along(cursor.y, canvas?.offsetHeight) }
  return (
    <div
      className="kv-remote-cursor"
      data-dragging={dragging || undefined}
      style={{ ...place, scale: `${1 / touchViewport.scale}` }}
    >
      {cursorPulse && <i key={cursorPulse.seq} data-button={cursorPulse.button} />}
      <svg width="20" height="24" viewBox="0 0 20 24" aria-hidden>
        <path d="M2.5 1.8v17l4.6-4.2 3.2 7.4 3-1.3-3.2-7.3h6.4z" />
      </svg>
    </div>
  )
}

function DragLock({ session: { dragging, toggleDragLock } }: WithSession) {
  const t = useTranslate()
  return (
    <PictureButton className="kv-remote-held" aria-pressed={dragging} onClick={toggleDragLock}>
      {t(dragging ? 'desktop.dragging' : 'desktop.drag')}
    </PictureButton>
  )
}

/** Clicks at the trackpad's cursor, or makes the next direct touch a right click. */
export function RightClickButton({ session }: WithSession) {
  const t = useTranslate()
  if (session.pointerMode === 'trackpad')
    return <PictureButton onClick={() => session.cursorClick(2)}>{t('desktop.rightClick')}</PictureButton>
  return (
    <PictureButton className="kv-remote-held" aria-pressed={session.rightClickArmed} onClick={session.toggleRightClick}>
      {t(session.rightClickArmed ? 'desktop.rightClickArmed' : 'desktop.rightClick')}
    </PictureButton>
  )
}

export function TrackpadPad({ session }: WithSession) {
  const t = useTranslate()
  return (
    <div className="kv-trackpad">
      <div ref={session.trackpadBox} role="application" aria-label={t('desktop.pointerTrackpad')}>
        <span hidden={session.trackpadUsed}>{t('desktop.trackpadHint')}</span>
      </div>
      <PictureButton onClick={() => session.cursorClick(0)}>{t('desktop.leftClick')}</PictureButton>
      <DragLock session={session} />
      <RightClickButton session={session} />
    </div>
  )
}

interface TouchControlsProps extends WithSession {
  padVisible: boolean
  keyboardOpen: boolean
  onEnterImmersive(): void
}

export function TouchControls({ session, padVisible, keyboardOpen, onEnterImmersive }: TouchControlsProps) {
  const t = useTranslate()
  const { mode, pointerMode, touchViewport } = session
  if (!IS_COARSE_POINTER || !mode) return null
  const isTrackpad = pointerMode === 'trackpad'
  const showsPointing = mode === 'control' && !keyboardOpen

  return (
    <div className="kv-touch-controls">
      {showsPointing && (
        <PictureButton
          data-on={isTrackpad || undefined}
          onClick={() => session.setPointerMode(isTrackpad ? 'direct' : 'trackpad')}
        >
          {t(isTrackpad ? 'desktop.pointerTrackpad' : 'desktop.pointerDirect')}
        </PictureButton>
      )}
      {showsPointing && isTrackpad && (
        <>
          <PictureButton
            data-on={padVisible || undefined}
            onClick={() => session.setTrackpadPadMode(padVisible ? 'hide' : 'show')}
          >
            {t(padVisible ? 'desktop.padDedicated' : 'desktop.padFullscreen')}
          </PictureButton>
          <PictureButton onClick={session.cycleTrackpadSensitivity}>
            {t(SENSITIVITY_KEYS[session.trackpadSensitivity])}
          </PictureButton>
        </>
      )}
      {showsPointing && (
        <Button size="small" onClick={session.keyboard}>
          {t('desktop.keyboard')}
        </Button>
      )}
      {mode === 'control' && keyboardOpen && (
        <PictureButton data-on onClick={session.dismissKeyboard}>
          {t('desktop.hideKeyboard')}
        </PictureButton>
      )}
      {showsPointing && isTrackpad && !padVisible && <DragLock session={session} />}
      {showsPointing && !padVisible && <RightClickButton session={session} />}
      {mode === 'control' && (
        <>
          <PictureButton onClick={session.pasteClipboard}>{t('desktop.paste')}</PictureButton>
          {SPECIAL_KEYS.map(([label, keysym, name]) => (
            <PictureButton key={name} onClick={() => session.sendSpecialKey(keysym, name)}>
              {t(label)}
            </PictureButton>
          ))}
        </>
      )}
      {isZoomedIn(touchViewport) && (
        <PictureButton data-on onClick={session.resetTouchViewport}>
          {`${touchViewport.scale.toFixed(1)}× ${t('desktop.resetZoom')}`}
        </PictureButton>
      )}
      {!keyboardOpen && <PictureButton onClick={onEnterImmersive}>{t('desktop.immersive')}</PictureButton>}
    </div>
  )
}
