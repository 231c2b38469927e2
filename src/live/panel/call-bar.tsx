import { useSyncExternalStore } from 'react'
import { useTranslate } from '@/core/i18n'
import { readStored, writeStored } from '@/core/storage'
import { Button, type ButtonProps } from '@/ui/button'
import {
  IconHeadphones,
  IconKeyboard,
  IconMic,
  IconMicOff,
  IconMonitor,
  IconPhone,
  IconPhoneHangUp,
  IconVideo,
  IconVolume,
} from '@/ui/icons'
import { Popover, usePopover } from '@/ui/layers/popover'
import type { AudioRouteController, LiveCallController } from '../call/controller'
import { headphonesKey } from '../call-notices'
import { isHeadsetRoute } from '../native/bridge'
import type { LiveCallSnapshot } from '../session/snapshot'
import { LiveTypedInput } from './typed-input'
import '../question.css'

const HEADPHONES_HINT_MS = 20_000
const CAMERA_INTRO_KEY = 'kovra.live.cameraIntroSeen'
const SCREEN_INTRO_KEY = 'kovra.live.screenIntroSeen'

interface BarProps {
  name: string
  controller: LiveCallController
  snapshot: LiveCallSnapshot
  mobile: boolean
  typing: boolean
  onTyping(open: boolean): void
}

/** On a narrow panel only its icon shows. */
function Control({ label, hint, ...button }: ButtonProps & { label: string; hint?: string | false }) {
  return (
    <Button title={hint ? `${label} · ${hint}` : label} {...button}>
      <span className="kv-call-label">{label}</span>
    </Button>
  )
}

export function CallBar({ name, controller, snapshot, mobile, typing, onTyping }: BarProps) {
  const t = useTranslate()
  const { muted, phase, durationMs } = snapshot
  const { screen, camera, audioRoute } = controller
  const isEarly = phase !== 'live' || durationMs < HEADPHONES_HINT_MS
  return (
    <footer className="kv-call-bar kb-aware">
      {typing && <LiveTypedInput name={name} typed={snapshot.typed} line={controller} />}
      <div className="kv-call-controls">
        <Control
          label={t(muted ? 'live.unmute' : 'live.mute')}
          hint={t('live.muteShortcut')}
          icon={muted ? <IconMicOff /> : <IconMic />}
          aria-pressed={muted}
          aria-keyshortcuts="M"
          onClick={() => controller.setMuted(!muted)}
        />
        <Control
          label={t(typing ? 'live.typeHide' : 'live.typeLong')}
          icon={<IconKeyboard />}
          aria-expanded={typing}
          onClick={() => onTyping(!typing)}
        />
        {screen && !mobile && <PictureButton source="screen" actions={screen} name={name} snapshot={snapshot} />}
        {camera && <PictureButton source="camera" actions={camera} name={name} snapshot={snapshot} />}
        {audioRoute && mobile && <AudioRouteButton route={audioRoute} />}
        <Control
          label={t('live.end')}
          icon={<IconPhoneHangUp />}
          className="kv-call-end"
          busy={snapshot.hangingUp}
          onClick={controller.end}
        />
      </div>
      <p className="kv-hint">{muted ? t('live.mutedHint', { name }) : isEarly && t(headphonesKey(mobile))}</p>
    </footer>
  )
}

const PICTURE_BUTTONS = {
  screen: {
    Icon: IconMonitor,
    introKey: SCREEN_INTRO_KEY,
    other: 'camera',
    start: 'live.screen.share',
    stop: 'live.screen.stop',
    warning: 'live.screen.stopsCamera',
  },
  camera: {
    Icon: IconVideo,
    introKey: CAMERA_INTRO_KEY,
    other: 'screen',
    start: 'live.camera.open',
    stop: 'live.camera.close',
    warning: 'live.camera.stopsScreen',
  },
} as const

interface PictureButtonProps extends Pick<BarProps, 'name' | 'snapshot'> {
  source: keyof typeof PICTURE_BUTTONS
  actions: { start(): unknown; stop(): void }
}

/** The first press explains what the employee will see, instead of starting. */
function PictureButton({ source, actions, name, snapshot }: PictureButtonProps) {
  const t = useTranslate()
  const intro = usePopover()
  const { Icon, introKey, other, ...keys } = PICTURE_BUTTONS[source]
  const { local } = snapshot[source]
  const isOn = local === 'starting' || local === 'on'
  const warning = !isOn && snapshot[other].local !== 'off' && t(keys.warning)
  const title = t(`live.${source}.introTitle`, { name })

  function accept() {
    writeStored(introKey, '1')
    intro.close()
    actions.start()
  }

  return (
    <>
      <Control
        label={t(isOn ? keys.stop : keys.start)}
        hint={warning}
        icon={<Icon />}
        aria-pressed={isOn}
        disabled={snapshot.phase !== 'live' || local === 'choosing'}
        onClick={(event) => {
          if (isOn) actions.stop()
          else if (readStored(introKey) === '1') actions.start()
          else intro.trigger.onClick(event)
        }}
      />
      {intro.anchor && (
        <Popover
          anchor={intro.anchor}
          placement={source === 'camera' ? 'top-end' : 'top-start'}
          edge={12}
          label={title}
          className="kv-call-question"
          onClose={intro.close}
        >
          <b>{title}</b>
          <p>{t(`live.${source}.intro`, { name })}</p>
          {warning && <p className="kv-hint">{warning}</p>}
          <div className="kv-actions">
            <Button onClick={intro.close}>{t(`live.${source}.introCancel`)}</Button>
            <Button variant="primary" data-autofocus onClick={accept}>
              {t(`live.${source}.introStart`)}
            </Button>
          </div>
        </Popover>
      )}
    </>
  )
}

function AudioRouteButton({ route }: { route: AudioRouteController }) {
  const t = useTranslate()
  const { status, preferred, output, switching } = useSyncExternalStore(route.subscribe, route.getSnapshot)
  if (status !== 'on') return null
  if (isHeadsetRoute(output)) {
    return (
      <Button disabled icon={<IconHeadphones />} title={t('live.route.headsetHint')}>
        {t(`live.route.${output}`)}
      </Button>
    )
  }
  const isLoud = output === 'speaker' || (output !== 'earpiece' && preferred === 'speaker')
  return (
    <Button
      icon={isLoud ? <IconVolume /> : <IconPhone />}
      title={t(isLoud ? 'live.route.toEarpiece' : 'live.route.toSpeaker')}
      aria-pressed={isLoud}
      disabled={switching}
      onClick={() => route.setRoute(isLoud ? 'earpiece' : 'speaker')}
    >
      {t(isLoud ? 'live.route.speaker' : 'live.route.earpiece')}
    </Button>
  )
}
