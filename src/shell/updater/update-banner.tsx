import { useState } from 'react'
import { useBaseTranslate } from '@/core/i18n'
import { lookUp } from '@/core/rules/values'
import { Button, IconButton } from '@/ui/button'
import { IconArrowUp, IconCheckCircle, IconClose } from '@/ui/icons'
import { hasOffer, progressText } from './offer'
import { useUpdater } from './use-updater'

const WORDINGS = {
  'update-available': ['updater.bannerNewAvailable', 'updater.bannerUpdate'],
  downloading: ['updater.bannerUpdating', 'updater.bannerView'],
  'update-downloaded': ['updater.bannerUpdateReady', 'updater.bannerRestart'],
} as const

export function UpdateBanner({ forceOpen = false, onOpen }: { forceOpen?: boolean; onOpen(): void }) {
  const t = useBaseTranslate()
  const { status, releaseInfo } = useUpdater()
  const [dismissed, setDismissed] = useState(false)
  if (!forceOpen && (dismissed || !hasOffer(status))) return null

  const [title, action] = lookUp(WORDINGS, status.status) ?? WORDINGS['update-available']
  const version = status.version ?? releaseInfo?.version
  const downloading = status.status === 'downloading'
  return (
    <aside className="kv-toast kv-update-banner" aria-label={t('updater.title')}>
      {status.status === 'update-downloaded' ? <IconCheckCircle /> : <IconArrowUp className="kv-text-blue" />}
      <span className="kv-row-main">
        <span role="status" className="kv-row-title kv-cut">
          {t(title)} {version && <small>v{version}</small>}
        </span>
        {downloading && typeof status.percent === 'number' && (
          <span className="kv-row-meta">{progressText(status)}</span>
        )}
      </span>
      <Button size="small" onClick={onOpen}>
        {t(action)}
      </Button>
      {!downloading && (
        <IconButton label={t('updater.bannerDismiss')} onClick={() => setDismissed(true)}>
          <IconClose />
        </IconButton>
      )}
    </aside>
  )
}
