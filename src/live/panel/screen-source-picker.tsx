import type { ScreenSources } from '@/core/device/bridge'
import { useTranslate } from '@/core/i18n'
import { Button } from '@/ui/button'
import { IconMonitor, IconWarning } from '@/ui/icons'
import { ModalDialog } from '@/ui/layers/modal-dialog'
import type { ScreenProps } from './picture-strips'

/** In a browser there is no list: it waits while the browser's own chooser is open. */
export function ScreenSourcePicker({ screen: { picker }, actions }: ScreenProps) {
  const t = useTranslate()
  const ofKind = (wanted: string) => picker?.sources.filter(({ kind }) => kind === wanted) ?? []
  const cancel = <Button onClick={actions.cancelPicker}>{t('live.screen.pickerCancel')}</Button>
  return (
    <ModalDialog title={t('live.screen.pickerTitle')} width={640} footer={cancel} onClose={actions.cancelPicker}>
      {picker && picker.access !== 'granted' && (
        <div className="kv-call-notice">
          <IconWarning />
          <p role="alert">{t('live.screen.macDenied')}</p>
          <Button size="small" onClick={actions.openSettings}>
            {t('live.screen.macOpenSettings')}
          </Button>
        </div>
      )}
      {!picker?.sources.length && (
        <p role="status" className="kv-hint">
          {t(picker ? 'live.screen.pickerEmpty' : 'live.screen.pickerLoading')}
        </p>
      )}
      <ScreenSourceGroup title={t('live.screen.pickerScreens')} sources={ofKind('screen')} onPick={actions.choose} />
      <ScreenSourceGroup title={t('live.screen.pickerWindows')} sources={ofKind('window')} onPick={actions.choose} />
    </ModalDialog>
  )
}

function ScreenSourceGroup(props: { title: string; sources: ScreenSources['sources']; onPick(id: string): void }) {
  if (props.sources.length === 0) return null
  return (
    <section className="kv-call-sources">
      <h3>{props.title}</h3>
      {props.sources.map(({ id, name, thumbnail }) => (
        <button key={id} type="button" onClick={() => props.onPick(id)}>
          <span>{thumbnail ? <img src={thumbnail} alt="" /> : <IconMonitor size={28} />}</span>
          <span className="kv-cut">{name}</span>
        </button>
      ))}
    </section>
  )
}
