import { useState } from 'react'
import { bridgeErrorMessage, desktopBridge } from '@/core/device/bridge'
import type { ComputerPurpose } from '@/core/device/computer-helper'
import { useComputerHelper } from '@/core/device/helper-status'
import { useTranslate } from '@/core/i18n'
import { lookUp } from '@/core/rules/values'
import { EntryPage } from '@/ui/entry-page'
import { IconBolt, IconChevronRight, IconGrid } from '@/ui/icons'
import { InfoNote } from '@/ui/info-note'
import { useRequest } from '@/ui/use-request'
import { MessageBox, UnsupportedNote } from '../parts'
import { setPurpose } from '../purpose'

const PURPOSE_ICONS = { workspace: IconGrid, host: IconBolt }
const HOST_BODY_KEYS = { win32: 'purpose.hostBodyWin', linux: 'purpose.hostBodyLinux' } as const

interface PurposeCardProps {
  purpose: ComputerPurpose
  disabled: boolean
  onChoose(purpose: ComputerPurpose): void
}

function PurposeCard({ purpose, disabled, onChoose }: PurposeCardProps) {
  const t = useTranslate()
  const Icon = PURPOSE_ICONS[purpose]
  const ownBody = purpose === 'host' && lookUp(HOST_BODY_KEYS, desktopBridge()?.platform ?? '')
  return (
    <button type="button" className="kv-setup-purpose" disabled={disabled} onClick={() => onChoose(purpose)}>
      <span className="kv-tile kv-tone-blue">
        <Icon />
      </span>
      <span className="kv-row-main">
        <b>{t(`purpose.${purpose}`)}</b>
        {t(ownBody || `purpose.${purpose}Body`)}
      </span>
      <IconChevronRight />
    </button>
  )
}

/** The desktop app's very first question, before anybody signs in. */
export function PurposeChooser({ onChosen }: { onChosen(purpose: ComputerPurpose): void }) {
  const t = useTranslate()
  const { bridge, status } = useComputerHelper()
  const { busy, error, run } = useRequest(bridgeErrorMessage)
  // The next status brings another screen. Until then a second choice would undo the first.
  const [isChosen, setChosen] = useState(false)
  const supported = status?.supported ?? true
  const hostSupported = status?.hostSupported ?? supported

  const choose = (purpose: ComputerPurpose) =>
    run(async () => {
      if (bridge) await setPurpose(bridge, purpose)
      setChosen(true)
      onChosen(purpose)
    })

  return (
    <EntryPage logoSize={40} className="kv-setup-entry">
      <h1>{t('purpose.title')}</h1>
      <p>{t('purpose.subtitle')}</p>
      <div className="kv-setup-stack">
        {status?.handedOverTo && (
          <InfoNote tone="warn">{t('purpose.handedOver', { user: status.handedOverTo })}</InfoNote>
        )}
        <PurposeCard purpose="workspace" disabled={busy || isChosen} onChoose={choose} />
        {hostSupported ? (
          <PurposeCard purpose="host" disabled={busy || isChosen} onChoose={choose} />
        ) : supported ? (
          <InfoNote>{t('purpose.hostLater')}</InfoNote>
        ) : (
          <UnsupportedNote />
        )}
        <p className="kv-hint text-center">{t('purpose.changeLater')}</p>
        <MessageBox error={error} />
      </div>
    </EntryPage>
  )
}
