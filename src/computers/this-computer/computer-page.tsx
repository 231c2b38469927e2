import { useState } from 'react'
import { bridgeErrorMessage } from '@/core/device/bridge'
import type { ComputerHelperStatus } from '@/core/device/computer-helper'
import { useComputerHelper } from '@/core/device/helper-status'
import { useTranslate } from '@/core/i18n'
import {
  COMPUTER_HELPER_STATE_KEYS,
  COMPUTER_HELPER_STATE_TONES,
  type ComputerHelperState,
  computerHelperAction,
  computerHelperHasError,
  computerHelperState,
  computerHelperStep,
} from '@/core/rules/computers/this-computer'
import { lookUp } from '@/core/rules/values'
import { useComputers } from '@/core/stores/computers'
import { SERVER_ORIGIN } from '@/core/transport/origin'
import { Badge } from '@/ui/badge'
import { Button } from '@/ui/button'
import { Card, CardHead } from '@/ui/card'
import { IconCheck, IconMonitor } from '@/ui/icons'
import { InfoNote } from '@/ui/info-note'
import { AdvancedComputerActions } from './advanced-actions'
import { ConnectBlock, type Connection, connectThisComputer, TakeoverBox } from './connecting'
import { useHelperAction } from './helper-action'
import { MessageBox, UnsupportedNote } from './parts'
import { RoleSections } from './role-sections'
import {
  BusyText,
  fromServer,
  PauseOrResumeButton,
  type RuntimeProps,
  RuntimeUpdateText,
  UpdateButton,
} from './runtime-controls'
import { classifyTakeover } from './setup-rules'

const STATE_NOTES = {
  'not-installed': 'computer.installBody',
  starting: 'computer.waiting',
  online: 'computer.onlineBody',
  running: 'computer.runningBody',
  paused: 'computer.pausedBody',
} as const
const STEPS = [1, 2, 3] as const

/** Makes the computer that the desktop app runs on a work computer of the company. Nothing, anywhere else. */
export function ComputerPage({ firstRun = false }: { firstRun?: boolean }) {
  const t = useTranslate()
  const { bridge, status, setStatus, failure, online, signedIn } = useComputerHelper()
  const { busy, error, act, report, setReport } = useHelperAction(
    setStatus,
    () => signedIn && useComputers.getState().refresh(),
  )
  if (!bridge) return null

  const state = computerHelperState({ status, online })
  const runtime = status && state !== 'unsupported' && { status, bridge, busy, act }
  const stoppedBy = computerHelperHasError(status) && !report ? bridgeErrorMessage(status?.error) : null
  return (
    <Card aria-label={t('computer.title')} className="kv-setup-stack">
      <CardHead
        icon={<IconMonitor />}
        title={t('computer.title')}
        extra={<StateBadges state={state} status={status} />}
      />
      {state === 'unsupported' ? (
        <UnsupportedNote />
      ) : (
        <>
          <p className="kv-secondary">{t('computer.subtitle')}</p>
          <ComputerSetupSteps current={computerHelperStep(state)} />
        </>
      )}
      {runtime && <NextStep state={state} signedIn={signedIn} {...runtime} />}
      {runtime && !firstRun && (
        <>
          <RoleSections {...runtime} />
          <AdvancedComputerActions signedIn={signedIn} setReport={setReport} {...runtime} />
        </>
      )}
      <MessageBox error={error ?? stoppedBy ?? failure} report={report} />
    </Card>
  )
}

function StateBadges({ state, status }: { state: ComputerHelperState; status: ComputerHelperStatus | null }) {
  const t = useTranslate()
  const failed = computerHelperHasError(status)
  const recovering = !failed && !status?.running && status?.restarting
  return (
    <>
      {status?.runtimeVersion && (
        <span className="kv-hint">{t('computer.runtimeVersion', { version: status.runtimeVersion })}</span>
      )}
      {(failed || recovering) && (
        <Badge tone={failed ? 'red' : 'amber'} dot>
          {t(failed ? 'computer.state.error' : 'computer.state.recovering')}
        </Badge>
      )}
      <Badge tone={COMPUTER_HELPER_STATE_TONES[state]} dot={state !== 'loading' && state !== 'unsupported'}>
        {t(COMPUTER_HELPER_STATE_KEYS[state])}
      </Badge>
    </>
  )
}

function ComputerSetupSteps({ current }: { current: (typeof STEPS)[number] }) {
  const t = useTranslate()
  return (
    <ol aria-label={t('computer.title')} className="kv-setup-steps">
      {STEPS.map((step) => (
        <li key={step} aria-current={step === current ? 'step' : undefined}>
          <span className={step < current ? 'kv-tone-green' : 'kv-tone-gray'}>
            {step < current ? <IconCheck /> : step}
          </span>
          {t(`computer.step${step}`)}
        </li>
      ))}
    </ol>
  )
}

/** Where the setup stands, and the one thing to do about it. */
function NextStep({ state, signedIn, ...runtime }: RuntimeProps & { state: ComputerHelperState; signedIn: boolean }) {
  const t = useTranslate()
  const { status, bridge, busy, act } = runtime
  const [connection, setConnection] = useState<Connection>({ code: '', modelSource: 'platform' })

  const plan = classifyTakeover(status.conflict, SERVER_ORIGIN || location.origin)
  const takeover = plan.kind === 'takeover' && (state === 'installed' || state === 'paused') && plan
  const action = takeover ? null : state === 'starting' ? 'pause' : computerHelperAction(state)
  const note = computerHelperHasError(status) && state === 'paused' ? undefined : lookUp(STATE_NOTES, state)
  const mustDownload = status.bundledRuntime === false

  const install = () => act(() => (mustDownload ? bridge.updateRuntime(fromServer()) : bridge.installBundled()))
  async function connect() {
    const adopt = status.paired || (plan.kind === 'none' && plan.adoptExisting)
    if (await act(() => connectThisComputer(bridge, connection, adopt)))
      setConnection((held) => ({ ...held, code: '' }))
  }

  return (
    <>
      {takeover && <TakeoverBox plan={takeover} {...runtime} />}
      {action === 'connect' && (
        <ConnectBlock
          value={connection}
          signedIn={signedIn}
          paired={status.paired}
          onChange={setConnection}
          onSubmit={connect}
        />
      )}
      {note && <InfoNote role="status">{t(note)}</InfoNote>}
      <div className="kv-actions">
        {action === 'install' && (
          <Button variant="primary" disabled={busy} onClick={install}>
            {t(mustDownload ? 'computer.installDownload' : 'computer.install')}
          </Button>
        )}
        {action === 'connect' && (
          <Button variant="primary" disabled={busy} onClick={connect}>
            {t('computer.connect')}
          </Button>
        )}
        {(action === 'pause' || action === 'resume') && <PauseOrResumeButton {...runtime} />}
        {status.installed && <UpdateButton {...runtime} />}
        <BusyText busy={busy} />
      </div>
      {status.installed && status.runtimeVersion && (
        <p className="kv-hint">
          {t('host.runtime')}：<RuntimeUpdateText status={status} />
        </p>
      )}
    </>
  )
}
