// What the computer's page and the host console both say and offer of the runtime.
import { type ReactNode, useState } from 'react'
import type { ComputerHelperStatus } from '@/core/device/computer-helper'
import { useTranslate } from '@/core/i18n'
import { computerHelperHasError } from '@/core/rules/computers/this-computer'
import { SERVER_ORIGIN } from '@/core/transport/origin'
import { Button } from '@/ui/button'
import { IconBolt, IconRefresh } from '@/ui/icons'
import { sessionCredentials } from './connecting'
import type { HelperControls } from './helper-action'
import { Callout } from './parts'
import { runtimeUpdateStatus } from './setup-rules'

export type RuntimeProps = HelperControls & { status: ComputerHelperStatus }

export const fromServer = () => ({ serverUrl: SERVER_ORIGIN })

export function RuntimeUpdateText({ status }: { status: ComputerHelperStatus }) {
  const t = useTranslate()
  const { key, version, attention } = runtimeUpdateStatus(status)
  return <span className={attention ? 'kv-text-amber' : undefined}>{t(key, { version: version ?? '' })}</span>
}

export function PauseOrResumeButton({ status, bridge, busy, act }: RuntimeProps) {
  const t = useTranslate()
  return status.running ? (
    <Button disabled={busy} onClick={() => act(() => bridge.stop())}>
      {t('computer.pause')}
    </Button>
  ) : (
    <Button variant="primary" icon={<IconBolt />} disabled={busy} onClick={() => act(() => bridge.restore())}>
      {t(computerHelperHasError(status) ? 'computer.retry' : 'computer.resume')}
    </Button>
  )
}

export function UpdateButton({ status, bridge, busy, act }: RuntimeProps) {
  const t = useTranslate()
  if (!status.updateAvailable && !status.runtimeDamaged) return null
  return (
    <Button icon={<IconRefresh />} disabled={busy} onClick={() => act(() => bridge.updateRuntime(fromServer()))}>
      {t(status.updateAvailable ? 'computer.update' : 'computer.reinstall')}
    </Button>
  )
}

export function BusyText({ busy }: { busy: boolean }) {
  const t = useTranslate()
  return (
    <span role="status" className="kv-hint">
      {busy && t('computer.busy')}
    </span>
  )
}

interface UpkeepProps extends RuntimeProps {
  signedIn: boolean
  setReport(text: string): void
  /** Further buttons, before the one that unpairs. */
  children?: ReactNode
}

/** Checking for updates, probing and unpairing. */
export function UpkeepActions({ status, bridge, busy, act, signedIn, setReport, children }: UpkeepProps) {
  const t = useTranslate()
  const [confirming, setConfirming] = useState(false)

  const checkForUpdate = () => act(() => bridge.checkRuntimeUpdate(fromServer()))
  const probe = () =>
    act(async () => {
      setReport(t('computer.probeOk', { ...(await bridge.probe()) }))
      return null
    })
  const unpair = () =>
    act(() => {
      const session = sessionCredentials()
      if (!session) throw new Error(t('computer.needCompany'))
      setConfirming(false)
      return bridge.unpair(session)
    })

  return (
    <>
      <div className="kv-actions">
        <Button icon={<IconRefresh />} disabled={busy || !status.paired} onClick={checkForUpdate}>
          {t('host.checkUpdate')}
        </Button>
        <Button disabled={busy || !status.installed} onClick={probe}>
          {t('computer.probe')}
        </Button>
        {children}
        {status.paired && signedIn && (
          <Button
            variant="danger"
            aria-expanded={confirming}
            disabled={busy}
            onClick={() => setConfirming(!confirming)}
          >
            {t('computer.unpair')}
          </Button>
        )}
      </div>
      {status.paired && !signedIn && <p className="kv-hint">{t('computer.unpairNeedsSignIn')}</p>}
      {status.paired && confirming && (
        <Callout tone="alarm">
          <p>{t('computer.unpairConfirm')}</p>
          <Button variant="danger" disabled={busy} onClick={unpair}>
            {t('computer.unpair')}
          </Button>
        </Callout>
      )}
    </>
  )
}
