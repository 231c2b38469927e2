// An employee's computer on its profile: a recent picture, which a click brings to life.
import { useTranslate } from '@/core/i18n'
import type { Slots } from '@/core/slots'
import { type ComputerPanelTab, isSamePanelTarget, useComputerPanel } from '@/core/stores/computer-panel'
import { Card, CardHead } from '@/ui/card'
import { cssVars } from '@/ui/css-vars'
import { IconShieldCheck } from '@/ui/icons'
import { useComeback } from '../channels/use-comeback'
import { WorkbenchLauncher } from '../launchers/workbench-launcher'
import { preloadDesktop } from '../preload-desktop'
import { useDesktopSession } from './use-desktop-session'
import { useDesktopThumbnail } from './use-desktop-thumbnail'
import { DesktopPicture } from './widgets/picture'
import { DesktopHint, DesktopStatusBadges, TakeOverDialog } from './widgets/status'
import { DesktopToolbar } from './widgets/toolbar'

const minutesAgo = (time: string) => Math.max(0, Math.round((Date.now() - Date.parse(time)) / 60_000))

export function DesktopPanel({ computerId, agentId, name }: Slots['DesktopPanel']) {
  const t = useTranslate()
  const session = useDesktopSession(computerId, { agentId })
  const { frame, missing, outOfReach } = session
  const isInWindow = useComputerPanel((panel) => isSamePanelTarget(panel.session, { computerId, agentId }))
  useComeback(computerId, () => session.failed && session.retry())
  const isLive = Boolean(session.mode || session.connecting || session.failed) && !outOfReach
  const isIdle = !isLive && !isInWindow
  const { shot, off, coming } = useDesktopThumbnail(computerId, isIdle && !missing, agentId)
  if (missing) return null
  const room = { className: 'kv-desktop-shot', style: cssVars({ ratio: `${frame.width / frame.height}` }) }

  function openWindow(initialTab: ComputerPanelTab) {
    session.disconnect()
    useComputerPanel.getState().open({ computerId, agentId, name, initialTab })
  }

  return (
    <Card className="kv-desktop-card" aria-label={t('desktop.title')}>
      <CardHead icon={<IconShieldCheck />} title={t('desktop.title')} />
      <div className="kv-desktop-card-bar">
        <span>
          <DesktopStatusBadges session={session} />
        </span>
        <WorkbenchLauncher variant="split" onOpen={openWindow} />
        <DesktopToolbar session={session} />
        {!outOfReach && <DesktopHint session={session} />}
      </div>
      {isIdle && shot && (
        <button
          type="button"
          {...room}
          disabled={session.busy || outOfReach}
          onPointerEnter={preloadDesktop}
          onClick={session.mine ? session.resume : session.view}
        >
          <img src={shot.url} alt="" />
          <span>{t('desktop.shotAgo', { minutes: minutesAgo(shot.capturedAt) })}</span>
        </button>
      )}
      {/* Or all below would jump by a screen's height. */}
      {isIdle && !shot && coming && !outOfReach && <div {...room} />}
      {isIdle && !shot && off && <p className="kv-note">{t('desktop.desktopOff')}</p>}
      <DesktopPicture session={session} hidden={!isLive} />
      <TakeOverDialog session={session} />
    </Card>
  )
}
