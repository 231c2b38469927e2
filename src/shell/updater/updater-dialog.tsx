import type { UpdateStatus } from '@/core/device/bridge'
import { useBaseTranslate, useBrandText } from '@/core/i18n'
import { lookUp } from '@/core/rules/values'
import { LogoMark } from '@/ui/brand'
import { Button } from '@/ui/button'
import { joinClassNames } from '@/ui/class-names'
import { IconCheckCircle, IconWarning } from '@/ui/icons'
import { InfoNote } from '@/ui/info-note'
import { ModalDialog } from '@/ui/layers/modal-dialog'
import { ProgressBar } from '@/ui/progress-bar'
import { hasOffer, progressText } from './offer'
import { renderReleaseNotes } from './release-notes'
import { useUpdater } from './use-updater'

/** What each status says, and its button. Without an action the button waits for the app. */
const STAGES = {
  idle: { subtitle: 'updater.latestVersion', button: 'updater.checkAgain', action: 'check' },
  'update-not-available': { subtitle: 'updater.latestVersion', button: 'updater.checkAgain', action: 'check' },
  checking: { subtitle: 'updater.checkingUpdates', button: 'updater.checkingEllipsis', action: null },
  'update-available': { subtitle: 'updater.newVersionReady', button: 'updater.download', action: 'download' },
  downloading: { subtitle: 'updater.downloadingUpdate', button: 'updater.downloadingEllipsis', action: null },
  'update-downloaded': { subtitle: 'updater.updateDownloaded', button: 'updater.restartNow', action: 'install' },
  error: { subtitle: 'updater.checkFailed', button: 'updater.checkAgain', action: 'check' },
} as const

export function UpdaterDialog({ open, onClose }: { open: boolean; onClose(): void }) {
  const t = useBaseTranslate()
  const updater = useUpdater()
  if (!open) return null

  const { appInfo, status, releaseInfo } = updater
  const stage = lookUp(STAGES, status.status)
  const unsupported = status.status === 'unsupported' || appInfo?.autoUpdateSupported === false
  const subtitle = [stage && t(stage.subtitle), unsupported && t('updater.unsupported')].filter(Boolean).join(' ')
  const notes = releaseInfo?.releaseNotes?.trim()
  const footer = (
    <>
      <Button onClick={onClose}>
        {t(status.status === 'update-downloaded' ? 'updater.laterAction' : 'updater.closeAction')}
      </Button>
      {stage && !(unsupported && stage.action === 'check') && (
        <Button variant="primary" busy={!stage.action} onClick={stage.action ? updater[stage.action] : undefined}>
          {t(stage.button)}
        </Button>
      )}
    </>
  )

  return (
    <ModalDialog
      title={t('updater.title')}
      subtitle={<span role="status">{subtitle}</span>}
      className={joinClassNames(status.status === 'downloading' && 'kv-updater-downloading')}
      footer={footer}
      onClose={onClose}
    >
      <p className="kv-updater-versions">
        <LogoMark size={32} />
        <span>v{appInfo?.version ?? '—'}</span>
        {hasOffer(status) && <b>→ v{status.version ?? releaseInfo?.version ?? '—'}</b>}
      </p>
      {notes && (
        <div>
          <h3 className="kv-label-small mt-0">{t('updater.whatsNew')}</h3>
          {/* biome-ignore lint/a11y/noNoninteractiveTabindex: the keyboard must be able to scroll it */}
          <section className="kv-note kv-release-notes" aria-label={t('updater.whatsNew')} tabIndex={0}>
            {renderReleaseNotes(notes)}
          </section>
        </div>
      )}
      <Progress status={status} />
    </ModalDialog>
  )
}

function Progress({ status }: { status: UpdateStatus }) {
  const t = useBaseTranslate()
  const brand = useBrandText()
  switch (status.status) {
    case 'downloading':
      if (status.systemInstall) return <InfoNote>{brand('kovra.updater.systemInstalling')}</InfoNote>
      return (
        <div className="grid gap-2">
          <p className="kv-row-meta flex justify-between tabular-nums">
            {t('updater.downloadingLabel')}
            <span>{progressText(status)}</span>
          </p>
          <ProgressBar percent={status.percent ?? 0} tone="blue" label={t('updater.downloadingLabel')} />
        </div>
      )
    case 'update-downloaded':
      return (
        <InfoNote className="kv-updater-outcome">
          <IconCheckCircle className="kv-text-green" />
          {t('updater.readyToInstall')}
        </InfoNote>
      )
    case 'error':
      if (!status.detail) return null
      return (
        <InfoNote tone="alarm" className="kv-updater-outcome">
          <IconWarning className="kv-text-red" />
          <samp>{status.detail}</samp>
        </InfoNote>
      )
    default:
      return null
  }
}
