import { useCallback, useEffect, useState, useSyncExternalStore } from 'react'
import { isTextField } from '@/core/device/editable'
import { IS_NATIVE_APP } from '@/core/device/surface'
import { formatCallDuration } from '@/core/format/durations'
import { useTranslate } from '@/core/i18n'
import { isCallPhaseActive } from '@/core/rules/live/call-button'
import { INTERVIEW_SCENE } from '@/core/rules/live/live-call'
import { Badge } from '@/ui/badge'
import { Button } from '@/ui/button'
import { IconPhoneHangUp } from '@/ui/icons'
import { useEscapeToClose } from '@/ui/layers/escape-stack'
import { ModalDialog } from '@/ui/layers/modal-dialog'
import type { LiveCallController } from '../call/controller'
import { type LiveCallStoreSession, useLiveCall } from '../call/store'
import { callPanelEscapeAction, isWideCallPanel, LIVE_NARROW_WIDTH } from '../call-panel-rules'
import type { LiveCallSnapshot } from '../session/snapshot'
import { CallAgentAvatar } from './agent-avatar'
import { LiveAgentStatus } from './agent-status'
import { CallBanners } from './banners'
import { CallBar } from './call-bar'
import { LiveHandoffPanel } from './call-handoff-panel'
import { CallTabs, useCallTabs } from './call-tabs'
import { LiveCaptions } from './captions'
import { LiveNotesAside } from './notes-aside'
import { CameraNotice, CameraStrip, ScreenShareNotice, ScreenShareStrip } from './picture-strips'
import { ScreenSourcePicker } from './screen-source-picker'
import { LiveCallLostView } from './stage-card'
import { LiveToolActivityBar } from './tool-activity-bar'

interface ViewProps {
  session: LiveCallStoreSession
  controller: LiveCallController
  mobile: boolean
}

export function LiveCallView({ session, controller, mobile }: ViewProps) {
  const t = useTranslate()
  const snapshot = useSyncExternalStore(controller.subscribe, controller.getSnapshot)
  const [typing, setTyping] = useState(controller.typing.text !== '')
  const [confirming, setConfirming] = useState(false)
  const [main, width] = useElementWidth()
  const { agentName: name } = session
  const lost = snapshot.phase === 'failed'
  const isInterview = [snapshot.call?.scene, snapshot.scene?.scene].includes(INTERVIEW_SCENE) && !lost
  const tabs = useCallTabs(snapshot, isInterview && !isWideCallPanel(width))
  useMuteShortcut(controller)

  useEscapeToClose(() => {
    const action = callPanelEscapeAction({
      inCall: true,
      lost,
      confirming: confirming && !lost,
      typing,
      notesShown: tabs.tab === 'notes',
    })
    if (action === 'close') void useLiveCall.getState().close()
    else if (action === 'hideTyping') setTyping(false)
    else if (action === 'callTab') tabs.select('call')
    else setConfirming(action === 'confirmEnd')
  }, mobile || IS_NATIVE_APP)

  return (
    <>
      <CallHeader session={session} snapshot={snapshot} />
      {tabs.tab && <CallTabs {...tabs} tab={tabs.tab} />}
      <div ref={main} className="kv-call-main" data-tab={tabs.tab}>
        {lost ? (
          <LiveCallLostView code={snapshot.error?.code} />
        ) : (
          <CallSection
            session={session}
            controller={controller}
            snapshot={snapshot}
            compact={width > 0 && width < LIVE_NARROW_WIDTH}
          />
        )}
        {isInterview && (
          <LiveNotesAside session={session} snapshot={snapshot} actions={controller.scene} narrow={tabs.tab !== null} />
        )}
        <p role="status" className="kv-call-noted">
          {tabs.toast && (
            <span key={tabs.toast.seq} className="kv-toast">
              {t('live.notes.toast', { text: tabs.toast.text })}
            </span>
          )}
        </p>
      </div>
      {!lost && (
        <CallBar
          name={name}
          controller={controller}
          snapshot={snapshot}
          mobile={mobile}
          typing={typing}
          onTyping={setTyping}
        />
      )}
      {controller.screen && snapshot.screen.local === 'choosing' && (
        <ScreenSourcePicker screen={snapshot.screen} actions={controller.screen} />
      )}
      {confirming && !lost && (
        <EndCallConfirm name={name} onEnd={controller.end} onClose={() => setConfirming(false)} />
      )}
    </>
  )
}

/** Gives a ref for an element, and that element's width: 0 until it is measured. */
function useElementWidth() {
  const [width, setWidth] = useState(0)
  const ref = useCallback((element: HTMLElement | null) => {
    if (!element) return
    const measure = () => setWidth(element.clientWidth)
    const observer = new ResizeObserver(measure)
    measure()
    observer.observe(element)
    return () => observer.disconnect()
  }, [])
  return [ref, width] as const
}

function useMuteShortcut({ setMuted, getSnapshot }: LiveCallController): void {
  useEffect(() => {
    function toggle(event: KeyboardEvent) {
      const { key, target, metaKey, ctrlKey, altKey, repeat } = event
      if ((key !== 'm' && key !== 'M') || metaKey || ctrlKey || altKey || repeat || isTextField(target)) return
      event.preventDefault()
      setMuted(!getSnapshot().muted)
    }
    window.addEventListener('keydown', toggle)
    return () => window.removeEventListener('keydown', toggle)
  }, [setMuted, getSnapshot])
}

function CallHeader({ session, snapshot }: { session: LiveCallStoreSession; snapshot: LiveCallSnapshot }) {
  const t = useTranslate()
  const { phase, durationMs, engineReconnecting } = snapshot
  return (
    <header className="kv-call-head">
      <CallAgentAvatar agent={session} size={34} />
      <b className="kv-cut">{session.agentName}</b>
      <time>{durationMs > 0 && formatCallDuration(durationMs)}</time>
      <span role="status">
        {phase === 'live' && engineReconnecting && <Badge tone="amber">{t('live.conn.engineReconnecting')}</Badge>}
      </span>
      {isCallPhaseActive(phase) && (
        <Badge tone="gray" className="kv-call-saving" title={t('live.tx.textOnly')}>
          <span className="kv-light" />
          <span>{t('live.saving')}</span>
          <span>{t('live.savingShort')}</span>
        </Badge>
      )}
    </header>
  )
}

function CallSection(props: Omit<ViewProps, 'mobile'> & { snapshot: LiveCallSnapshot; compact: boolean }) {
  const { session, controller, snapshot, compact } = props
  const { agentName: name } = session
  const { screen, camera } = controller
  const live = snapshot.phase === 'live'
  return (
    <div className="kv-call-stage">
      <LiveAgentStatus agent={session} snapshot={snapshot} />
      <LiveToolActivityBar activities={snapshot.activities} compact={compact} />
      <LiveCaptions
        name={name}
        captions={snapshot.captions}
        userSpeaking={live && !snapshot.muted && snapshot.userSpeaking}
        onSendAgain={live ? controller.sendAgain : undefined}
      />
      {screen && <ScreenShareStrip screen={snapshot.screen} actions={screen} />}
      {screen && <ScreenShareNotice screen={snapshot.screen} actions={screen} />}
      {camera && <CameraStrip camera={snapshot.camera} actions={camera} name={name} />}
      {camera && <CameraNotice camera={snapshot.camera} actions={camera} />}
      <CallBanners name={name} snapshot={snapshot} controller={controller} />
      <LiveHandoffPanel name={name} snapshot={snapshot} onAnswer={controller.answerHandoff} />
    </div>
  )
}

function EndCallConfirm({ name, onEnd, onClose }: { name: string; onEnd(): void; onClose(): void }) {
  const t = useTranslate()
  function end() {
    onClose()
    onEnd()
  }
  const answers = (
    <>
      <Button autoFocus onClick={onClose}>
        {t('live.endConfirm.keep')}
      </Button>
      <Button variant="danger" icon={<IconPhoneHangUp />} onClick={end}>
        {t('live.endConfirm.end')}
      </Button>
    </>
  )
  return (
    <ModalDialog role="alertdialog" title={t('live.endConfirm.title')} width={400} footer={answers} onClose={onClose}>
      <p>{t('live.endConfirm.body', { name })}</p>
    </ModalDialog>
  )
}
