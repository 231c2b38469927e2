import { useEffect, useState } from 'react'
import { api } from '@/core/api'
import { useSecondsLeft } from '@/core/format/use-time'
import { useBaseTranslate, useTranslate } from '@/core/i18n'
import { buildAgentCommand, pairingExpiresAt } from '@/core/rules/computers/pairing'
import { usePairingCode } from '@/core/session/pairing-code'
import { useSession } from '@/core/session/session'
import { onComputerPaired, useComputers } from '@/core/stores/computers'
import { SERVER_ORIGIN } from '@/core/transport/origin'
import { Button } from '@/ui/button'
import { Card } from '@/ui/card'
import { FieldError } from '@/ui/forms/form-field'
import { Checkbox } from '@/ui/forms/toggle'
import { IconCheck, IconCopy, IconMonitor, IconPlus } from '@/ui/icons'
import { MarkupText } from '@/ui/markup-text'
import { PairingCodeExpiry, PairingLauncherNotice } from '@/ui/pairing'
import { useCopy } from '@/ui/use-copy'
import { useRequest } from '@/ui/use-request'
import { WindowTitleBar } from '@/ui/window-title-bar'
import { SetupWindow } from '../parts'

const COPIED_MS = 1600

async function issueCode(companyId: string): Promise<void> {
  const version = usePairingCode.getState().beginRequest(companyId)
  const { code, expiresInSeconds } = await api.requestPairingCode()
  usePairingCode.getState().setCodeIfCurrent(companyId, version, code, pairingExpiresAt(expiresInSeconds, Date.now()))
}

/** Pairs another machine by a command. The gate around it takes the screen away once that machine reports in. */
export function ComputerOnboarding() {
  const t = useBaseTranslate()
  const companyId = useSession((session) => session.activeCompanyId)
  const code = usePairingCode((pairing) => (pairing.companyId === companyId ? pairing.code : null))
  const { busy, error, run } = useRequest()
  const issue = () => companyId && run(() => issueCode(companyId))

  useEffect(() => {
    void useComputers.getState().refresh()
    return onComputerPaired(() => usePairingCode.getState().clear())
  }, [])

  return (
    <SetupWindow top={<WindowTitleBar />}>
      <div className="kv-setup-question">
        <span className="kv-tile kv-tone-blue">
          <IconMonitor />
        </span>
        <h1>{t('onboard.title')}</h1>
        <p>
          <MarkupText text={t('onboard.body')} />
        </p>
      </div>
      <Card className="kv-setup-stack">
        {code ? (
          <PairingCommand code={code} error={error} busy={busy} onRegenerate={issue} />
        ) : (
          <>
            <div className="kv-setup-line">
              <p className="kv-secondary">
                <MarkupText text={t('onboard.cmdIntro')} />
              </p>
              <Button variant="primary" icon={<IconPlus />} busy={busy} onClick={issue}>
                {t(busy ? 'onboard.generating' : 'onboard.addComputer')}
              </Button>
            </div>
            {error && <FieldError>{error}</FieldError>}
          </>
        )}
      </Card>
    </SetupWindow>
  )
}

interface PairingCommandProps {
  code: string
  error: string | null
  busy: boolean
  onRegenerate(): void
}

function PairingCommand({ code, error, busy, onRegenerate }: PairingCommandProps) {
  const t = useBaseTranslate()
  const product = useTranslate()
  const [installService, setInstallService] = useState(true)
  const remaining = useSecondsLeft(usePairingCode((pairing) => pairing.expiresAt))
  const expired = remaining === 0
  const command = buildAgentCommand({ pair: code, server: SERVER_ORIGIN || location.origin, installService })
  const { copied, refused, copy } = useCopy(command, COPIED_MS)
  const failure = error ?? (refused ? t('onboard.copyFailed') : null)

  return (
    <>
      <header>
        <h2 className="kv-row-title">{t('onboard.runThis')}</h2>
        <p className="kv-hint">{remaining === null ? t('onboard.tokenHint') : product('pairing.tokenHint')}</p>
      </header>
      {failure && <FieldError>{failure}</FieldError>}
      <Checkbox
        checked={installService}
        onCheckedChange={setInstallService}
        label={`${t('onboard.background')} ${t('onboard.backgroundDetail')}`}
      />
      <PairingLauncherNotice />
      {!expired && <code className="kv-setup-command">{command}</code>}
      <PairingCodeExpiry remaining={remaining} busy={busy} onRegenerate={onRegenerate} />
      <div className="kv-actions justify-between">
        <Button
          autoFocus
          variant={copied ? 'plain' : 'primary'}
          className={copied ? 'kv-setup-copied' : undefined}
          icon={copied ? <IconCheck /> : <IconCopy />}
          disabled={expired}
          onClick={copy}
        >
          {t(copied ? 'onboard.copied' : 'onboard.copy')}
        </Button>
        {!expired && (
          <span className="kv-actions kv-hint" role="status">
            <i className="kv-light kv-light-live" />
            {t('onboard.waiting')}
          </span>
        )}
      </div>
    </>
  )
}
