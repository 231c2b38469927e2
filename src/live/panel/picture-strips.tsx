// What the employee is being shown, and why it isn't.
import { type ReactNode, useEffect, useRef, useState } from 'react'
import { useTranslate } from '@/core/i18n'
import { Button, IconButton } from '@/ui/button'
import { Select } from '@/ui/forms/select'
import { IconCameraSwitch, IconClose, IconMonitor, IconVideo } from '@/ui/icons'
import { cameraNoticeKey, screenNoticeKey } from '../call-notices'
import { tolerate } from '../failures'
import type { CameraController, ScreenShareController } from '../pictures/controllers'
import type { CameraState, ScreenState } from '../session/snapshot'

type CameraProps = { camera: CameraState; actions: CameraController }
export type ScreenProps = { screen: ScreenState; actions: ScreenShareController }

const isPortraitSize = (width: number, height: number) => width > 0 && height > width

function Preview(props: { stream: MediaStream | null; label: string; mirrored?: boolean; standIn: ReactNode }) {
  const { stream } = props
  const ref = useRef<HTMLVideoElement>(null)
  const [isPortrait, setPortrait] = useState(false)
  useEffect(() => {
    const video = ref.current
    if (!video) return
    video.srcObject = stream
    void tolerate(() => video.play())
    return () => void Object.assign(video, { srcObject: null })
  }, [stream])

  if (!stream) return <span className="kv-call-preview">{props.standIn}</span>
  return (
    <video
      ref={ref}
      muted
      playsInline
      className="kv-call-preview"
      aria-label={props.label}
      data-portrait={isPortrait || undefined}
      data-mirrored={props.mirrored || undefined}
      onResize={({ currentTarget }) => setPortrait(isPortraitSize(currentTarget.videoWidth, currentTarget.videoHeight))}
    />
  )
}

export function CameraStrip({ camera, actions, name }: CameraProps & { name: string }) {
  const t = useTranslate()
  const { local, preview, facing, devices, deviceId } = camera
  if (local === 'off') return null
  const options = [
    ...(deviceId ? [] : [{ value: '', label: t('live.camera.deviceDefault') }]),
    ...devices.map(({ id, label }, index) => ({
      value: id,
      label: label || t('live.camera.deviceN', { n: index + 1 }),
    })),
  ]
  return (
    <section className="kv-call-strip" data-source="camera" aria-label={t('live.camera.stripLabel')}>
      <Preview
        stream={preview}
        label={t('live.camera.previewLabel')}
        mirrored={facing === 'user'}
        standIn={<IconVideo />}
      />
      <div>
        <p role="status">
          {local === 'on' && <span className="kv-light" />}
          {local === 'on' ? t('live.camera.on', { name }) : t('live.camera.starting')}
        </p>
        <p className="kv-hint">{t('live.camera.hint', { name })}</p>
        <div className="kv-actions">
          {actions.flip && (
            <IconButton label={t('live.camera.flip')} onClick={actions.flip}>
              <IconCameraSwitch />
            </IconButton>
          )}
          {!actions.flip && devices.length > 1 && (
            <Select
              inputSize="sm"
              ariaLabel={t('live.camera.device')}
              value={deviceId ?? ''}
              options={options}
              onValueChange={actions.choose}
            />
          )}
          <Button size="small" onClick={actions.stop}>
            {t('live.camera.close')}
          </Button>
        </div>
      </div>
    </section>
  )
}

export function ScreenShareStrip({ screen: { local, preview }, actions }: ScreenProps) {
  const t = useTranslate()
  if (local !== 'starting' && local !== 'on') return null
  return (
    <div className="kv-call-strip" data-source="screen">
      <Preview stream={preview} label={t('live.screen.previewLabel')} standIn={<IconMonitor />} />
      <p role="status">
        {local === 'on' && <span className="kv-light" />}
        {t(local === 'on' ? 'live.screen.sharing' : 'live.screen.starting')}
      </p>
      <Button size="small" onClick={actions.stop}>
        {t('live.screen.stop')}
      </Button>
    </div>
  )
}

function Notice(props: { role: 'alert' | 'status'; text: string; dismiss: string; onDismiss(): void }) {
  return (
    <div className="kv-call-notice">
      <p role={props.role}>{props.text}</p>
      <IconButton label={props.dismiss} onClick={props.onDismiss}>
        <IconClose />
      </IconButton>
    </div>
  )
}

export function CameraNotice({ camera: { notice }, actions }: CameraProps) {
  const t = useTranslate()
  if (!notice) return null
  return (
    <Notice
      role="alert"
      text={t(cameraNoticeKey(notice.code))}
      dismiss={t('live.camera.dismiss')}
      onDismiss={actions.dismissNotice}
    />
  )
}

export function ScreenShareNotice({ screen: { notice }, actions }: ScreenProps) {
  const t = useTranslate()
  if (!notice) return null
  return (
    <Notice
      role="status"
      text={t(screenNoticeKey(notice.code))}
      dismiss={t('live.screen.dismiss')}
      onDismiss={actions.dismissNotice}
    />
  )
}
