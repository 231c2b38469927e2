import type { DedicatedStatus } from '@/core/device/computer-helper'
import { translateOr, useTranslate } from '@/core/i18n'
import { Badge } from '@/ui/badge'
import { Button } from '@/ui/button'
import { FieldError } from '@/ui/forms/form-field'
import { InfoNote } from '@/ui/info-note'
import { Fold } from '@/ui/page/fold'
import { type HelperControls, useSectionAction } from '../helper-action'
import { Callout, Section } from '../parts'
import { AutoLogonForm, EmployeeAccountForm } from './account-forms'
import { DedicatedCheckRow } from './check-row'
import { classifyDedicatedChecks, type ReadinessRow, systemOf } from './checks'

type PanelProps = HelperControls & { dedicated: DedicatedStatus }

const BODY_KEYS = {
  windows: 'computer.dedicated.bodyWin',
  linux: 'computer.dedicated.bodyLinux',
  mac: 'computer.dedicated.body',
} as const

/** Gets a computer ready for the one employee that it was given to, and hands its desktop over. */
export function DedicatedModePanel({ dedicated, bridge, busy, ...screen }: PanelProps) {
  const t = useTranslate()
  const { error, act, ask } = useSectionAction(screen.act)
  const { enabled, ready, relaunchNeeded, employeeName: name = '' } = dedicated
  const commandLineOnly = dedicated.needsDesktop === false
  const system = systemOf(dedicated)
  const handOver = (enabled: boolean) => act(() => bridge.setDedicatedDesktop?.({ enabled }))

  const badge = (
    <Badge tone={commandLineOnly || enabled ? 'green' : 'gray'} dot>
      {t(
        commandLineOnly ? 'computer.dedicated.assigned' : enabled ? 'computer.dedicated.on' : 'computer.dedicated.off',
      )}
    </Badge>
  )
  return (
    <Section title={t('computer.dedicated.title')} badge={badge}>
      <p className="kv-secondary">
        {t(commandLineOnly ? 'computer.dedicated.commandLine' : BODY_KEYS[system], { name })}
      </p>
      {!commandLineOnly && (
        <Readiness
          dedicated={dedicated}
          bridge={bridge}
          busy={busy}
          act={act}
          onRelaunch={() => ask(async () => bridge.relaunch?.())}
        />
      )}
      {enabled && (
        <div className="kv-actions">
          <Button disabled={busy} onClick={() => handOver(false)}>
            {t('computer.dedicated.disable')}
          </Button>
        </div>
      )}
      {!enabled && !commandLineOnly && (
        <div className="kv-actions">
          <Button variant="primary" disabled={busy || !ready || relaunchNeeded} onClick={() => handOver(true)}>
            {t('computer.dedicated.enable')}
          </Button>
          {!ready && <span className="kv-hint">{t('computer.dedicated.notReady')}</span>}
        </div>
      )}
      {!commandLineOnly && (
        <p className="kv-hint">{t(system === 'linux' ? 'computer.dedicated.hintLinux' : 'computer.dedicated.hint')}</p>
      )}
      {error && <FieldError>{error}</FieldError>}
    </Section>
  )
}

function Readiness({ onRelaunch, ...panel }: PanelProps & { onRelaunch(): void }) {
  const t = useTranslate()
  const { checks = {}, advisory = [], relaunchNeeded, trialAlert } = panel.dedicated
  const { required, advice, autoPending, legacy } = classifyDedicatedChecks(panel.dedicated)
  const accountsAsAdvice = advisory.includes('dedicatedUser') && advisory.includes('autoLogin')
  const accountForms = <WindowsAccountForms advice={accountsAsAdvice} {...panel} />
  const items = autoPending
    .map((check) => translateOr(t, `computer.dedicated.auto.${check}`, check))
    .join(t('computer.dedicated.autoSeparator'))
  const list = (rows: ReadinessRow[], asAdvice: boolean) => (
    <ul>
      {rows.map((row) => (
        <DedicatedCheckRow key={row.check} row={row} asAdvice={asAdvice} {...panel} />
      ))}
    </ul>
  )

  return (
    <>
      {required.length > 0 && (
        <div>
          <h4 className="kv-label-small">{t('computer.dedicated.requiredTitle')}</h4>
          {list(required, false)}
        </div>
      )}
      {items && <p className="kv-hint">{t('computer.dedicated.autoNote', { items })}</p>}
      {!accountsAsAdvice && accountForms}
      {advice.length > 0 && (
        <Fold summary={t('computer.dedicated.adviceSummary', { count: advice.length })}>
          <div className="kv-setup-stack">
            {list(advice, true)}
            {accountsAsAdvice && accountForms}
          </div>
        </Fold>
      )}
      {checks.autoLogin === false && !advisory.includes('autoLogin') && (
        <InfoNote tone="warn">{t('computer.dedicated.autoLoginOffline')}</InfoNote>
      )}
      {relaunchNeeded && (
        <Callout tone="warn">
          <p>{t('computer.dedicated.relaunch')}</p>
          {panel.bridge.relaunch && (
            <Button variant="primary" onClick={onRelaunch}>
              {t('computer.dedicated.relaunchDo')}
            </Button>
          )}
        </Callout>
      )}
      {trialAlert && checks.trial !== true && (
        <InfoNote tone="warn">
          {t(legacy ? 'computer.dedicated.trialAlertTrial' : 'computer.dedicated.trialAlert')}
        </InfoNote>
      )}
    </>
  )
}

/** First the account, then its automatic sign-in. */
function WindowsAccountForms({ dedicated, bridge, act, ...form }: PanelProps & { advice: boolean }) {
  if (systemOf(dedicated) !== 'windows') return null
  if (dedicated.checks?.dedicatedUser !== true) {
    if (!bridge.createEmployeeUser) return null
    return <EmployeeAccountForm {...form} create={(account) => act(() => bridge.createEmployeeUser?.(account))} />
  }
  if (dedicated.checks.autoLogin === true || !bridge.enableAutoLogon) return null
  return <AutoLogonForm {...form} enable={(account) => act(() => bridge.enableAutoLogon?.(account))} />
}
