import { IS_COARSE_POINTER } from '@/core/device/screen'
import { useTranslate } from '@/core/i18n'
import { toastFailure } from '@/core/stores/status-toast'
import { Button } from '@/ui/button'
import { Segments } from '@/ui/segments'
import { preferences } from '../preferences'
import type { WithSession } from '../use-desktop-session'
import { keepKeyboard, PictureButton } from './picture-button'
import { ViewTargetPicker } from './view-target'

const QUALITY_LABEL_KEYS = {
  auto: 'desktop.qualityAuto',
  hd: 'desktop.qualityHd',
  smooth: 'desktop.qualitySmooth',
} as const

function DesktopQualityToggle({ session: { qualityPreset, setQualityPreset } }: WithSession) {
  const t = useTranslate()
  const { values, next } = preferences.quality
  if (IS_COARSE_POINTER)
    return (
      <PictureButton
        data-on={qualityPreset === 'hd' || undefined}
        onClick={() => setQualityPreset(next(qualityPreset))}
      >
        {t(QUALITY_LABEL_KEYS[qualityPreset])}
      </PictureButton>
    )
  const choices = values.map((key) => ({ key, label: t(QUALITY_LABEL_KEYS[key]) }))
  return (
    <div onMouseDownCapture={keepKeyboard}>
      <Segments label={t('desktop.qualityHd')} choices={choices} value={qualityPreset} onChange={setQualityPreset} />
    </div>
  )
}

/** In the computer window, closing, the keyboard and control have places of their own. */
export function DesktopToolbar({ session, inWindow }: WithSession & { inWindow?: boolean }) {
  const t = useTranslate()
  const { mode, mine, someoneElse, canControl, connecting, busy, zoomed, control } = session
  const offer = (label: string, onClick: () => void, variant: 'primary' | 'plain' = 'plain') => (
    <Button size="small" variant={variant} disabled={busy || !control} onClick={onClick}>
      {label}
    </Button>
  )
  const mayOverrule = someoneElse && canControl
  const handBack = (onFailure: (error: unknown) => void = () => {}) =>
    offer(t(mine ? 'desktop.release' : 'desktop.forceRelease'), () => void session.release().catch(onFailure))
  // The hint, which tells of other failures, isn't drawn then.
  if (session.outOfReach) return mine && !inWindow && handBack(toastFailure)

  return (
    <div className="kv-remote-tools">
      {!mode &&
        !connecting &&
        !session.missing &&
        offer(t(mine ? 'desktop.resume' : 'desktop.view'), mine ? session.resume : session.view)}
      {mode && (
        <>
          <ViewTargetPicker session={session} />
          <DesktopQualityToggle session={session} />
          <PictureButton
            variant={IS_COARSE_POINTER ? 'plain' : 'ghost'}
            aria-pressed={zoomed}
            onClick={session.toggleZoom}
          >
            {t(zoomed ? 'desktop.zoomFit' : IS_COARSE_POINTER ? 'desktop.zoomIn' : 'desktop.zoomNative')}
          </PictureButton>
        </>
      )}
      {!inWindow && (
        <>
          {IS_COARSE_POINTER && mode === 'control' && offer(t('desktop.keyboard'), session.keyboard)}
          {mode && offer(t('desktop.close'), session.disconnect)}
          {canControl && !someoneElse && !mine && offer(t('desktop.take'), session.take, 'primary')}
          {mayOverrule && offer(t('desktop.takeOver'), session.takeOver, 'primary')}
          {(mine || mayOverrule) && handBack()}
        </>
      )}
    </div>
  )
}
