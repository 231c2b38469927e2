// The desktop is connected for as long as this is drawn.
import { useEffect } from 'react'
import { IS_COARSE_POINTER, useIsPortrait, useKeyboardViewport } from '@/core/device/screen'
import { useWindowWidth } from '@/core/device/window-size'
import { useTranslate } from '@/core/i18n'
import { toastFailure } from '@/core/stores/status-toast'
import { Button } from '@/ui/button'
import { cssVars } from '@/ui/css-vars'
import { IconMonitor } from '@/ui/icons'
import { EmptyState } from '@/ui/states'
import { useLatest } from '@/ui/use-latest'
import { shouldShowTrackpadPad } from '../desktop/input/touch-rules'
import { loadRfbModule } from '../desktop/rfb-module'
import type { WithSession } from '../desktop/use-desktop-session'
import { DesktopPicture } from '../desktop/widgets/picture'
import { PictureButton } from '../desktop/widgets/picture-button'
import { DesktopControlPill, DesktopHint, TakeOverDialog } from '../desktop/widgets/status'
import { RightClickButton, TouchControls, TrackpadPad } from '../desktop/widgets/touch-controls'
import './desktop-tab.css'

interface DesktopTabProps extends WithSession {
  name?: string
  agentId?: string
  immersive: boolean
  onImmersiveChange(immersive: boolean): void
}

export function DesktopTab({ session, name, agentId, immersive, onImmersiveChange }: DesktopTabProps) {
  const t = useTranslate()
  const portrait = useIsPortrait()
  const { height, keyboard } = useKeyboardViewport()
  const viewport = { width: useWindowWidth(), height }
  const keyboardOpen = IS_COARSE_POINTER && keyboard
  const { mode, frame, missing, outOfReach, disconnect, attention, error, notice } = session

  useEffect(() => void loadRfbModule().catch(() => {}), [])
  const connect = useLatest(session.mine ? session.resume : session.view)
  const mayConnect = session.control !== null && !missing && !outOfReach
  useEffect(() => {
    if (!mayConnect) return
    connect.current()
    return disconnect
  }, [mayConnect, connect, disconnect])

  if (missing || outOfReach) {
    // It comes back by itself. Until then its holder may at least let the employee have it.
    const handBack = session.mine && !missing && (
      <Button busy={session.busy} onClick={() => session.release().catch(toastFailure)}>
        {t('desktop.release')}
      </Button>
    )
    const absence = missing === 404 ? 'desktop.errGone' : 'desktop.errForbidden'
    return (
      <EmptyState className="self-center" icon={<IconMonitor />} action={handBack}>
        <p role="alert">{t(missing ? absence : 'todo.kind.computer_offline')}</p>
      </EmptyState>
    )
  }

  const singleApp = session.viewTarget.kind === 'app'
  const facts = { coarsePointer: IS_COARSE_POINTER, keyboardOpen, immersive, viewport, singleApp }
  const padVisible = shouldShowTrackpadPad({ ...session, ...facts })
  const mayTake = mode === 'view' && session.access !== 'view' && !session.someoneElse

  return (
    <div className="kv-remote" data-portrait={portrait || undefined} data-immersive={immersive || undefined}>
      <div className="kv-remote-area" style={cssVars({ ratio: `${frame.width / frame.height}` })}>
        <div className="kv-remote-fit">
          <DesktopPicture session={session} />
        </div>
        {padVisible && <TrackpadPad session={session} />}
      </div>

      {(keyboardOpen || !immersive) && (
        <TouchControls
          session={session}
          padVisible={padVisible}
          keyboardOpen={keyboardOpen}
          onEnterImmersive={() => onImmersiveChange(true)}
        />
      )}
      {!keyboardOpen && !immersive && (
        <>
          <DesktopControlPill session={session} name={name} agentId={agentId} />
          {(!IS_COARSE_POINTER || portrait || attention || error || notice) && <DesktopHint session={session} />}
        </>
      )}
      {!keyboardOpen && immersive && (
        <div className="kv-remote-floating">
          <PictureButton onClick={() => onImmersiveChange(false)}>{t('desktop.immersiveExit')}</PictureButton>
          {mode === 'control' && <PictureButton onClick={session.keyboard}>{t('desktop.keyboard')}</PictureButton>}
          {mode === 'control' && <RightClickButton session={session} />}
          {mayTake && (
            <PictureButton variant="primary" disabled={session.busy} onClick={session.take}>
              {t('desktop.take')}
            </PictureButton>
          )}
        </div>
      )}
      <TakeOverDialog session={session} />
    </div>
  )
}
