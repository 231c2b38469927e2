import { useState } from 'react'
import { desktopBridge } from '@/core/device/bridge'
import type { LinuxSlotsCheck, SharedBasePrecheck, VmHostStatus } from '@/core/device/computer-helper'
import { useTranslate } from '@/core/i18n'
import { clamp } from '@/core/rules/values'
import { Badge } from '@/ui/badge'
import { Button } from '@/ui/button'
import { FieldError, FormField } from '@/ui/forms/form-field'
import { Input } from '@/ui/forms/input'
import { useRequest } from '@/ui/use-request'
import { type HelperControls, useSectionAction } from '../helper-action'
import { Callout, Section } from '../parts'
import { useNumberFields } from './number-fields'
import {
  linuxSlotsSummary,
  MIB_PER_GIB,
  MINUTE_MS,
  machineGiB,
  sharedBasePrecheckSummary,
  startingBase,
} from './resources'

/** One Linux base in which several employees get a slot each. */
export function SharedBasePanel({ vmHost, bridge, busy, ...screen }: HelperControls & { vmHost: VmHostStatus }) {
  const t = useTranslate()
  const { error, act, ask } = useSectionAction(screen.act)
  const { number, field } = useNumberFields(startingBase(vmHost))
  const [mirror, setMirror] = useState(vmHost.intranetMirror ?? '')
  const [precheck, setPrecheck] = useState<SharedBasePrecheck | null>(null)
  const prechecking = useRequest()
  if (!bridge.setSharedBase && !bridge.sharedBasePrecheck && !bridge.checkLinuxSlots) return null

  const enabled = vmHost.sharedBase?.enabled === true
  const runPrecheck = () =>
    prechecking.run(() => ask(async () => setPrecheck((await bridge.sharedBasePrecheck?.()) ?? null)))
  function save(enabled: boolean) {
    const size = { cpus: number('cpus'), memoryMib: number('memory') * MIB_PER_GIB, diskGib: number('disk') }
    const sharedBase = { enabled, ...size, idleStopMs: Math.max(1, number('idleMinutes')) * MINUTE_MS }
    void act(() => bridge.setSharedBase?.({ sharedBase, intranetMirror: mirror.trim() || null }))
  }

  const badge = (
    <Badge tone={enabled ? 'green' : 'gray'} dot>
      {t(enabled ? 'computer.sharedBase.on' : 'computer.sharedBase.off')}
    </Badge>
  )
  return (
    <Section title={t('computer.sharedBase.title')} badge={badge}>
      <p className="kv-secondary">{t('computer.sharedBase.body')}</p>
      {bridge.setSharedBase && (
        <>
          <div className="kv-setup-fields">
            {field('cpus', t('computer.sharedBase.cpus'), 2, Math.max(2, vmHost.cpus))}
            {field('memory', t('computer.sharedBase.memory'), 2, clamp(machineGiB(vmHost), 2, 64))}
            {field('disk', t('computer.sharedBase.disk'), 20, 256)}
            {field('idleMinutes', t('computer.sharedBase.idleMinutes'), 1, 1440)}
          </div>
          <FormField label={t('computer.sharedBase.mirror')} hint={t('computer.sharedBase.mirrorHint')}>
            <Input
              data-kept
              type="url"
              placeholder="http://192.168.1.10:8080/api/kovra/mirror"
              value={mirror}
              onChange={({ target }) => setMirror(target.value)}
            />
          </FormField>
        </>
      )}
      <div className="kv-actions">
        {bridge.sharedBasePrecheck && (
          <Button disabled={busy || prechecking.busy} onClick={runPrecheck}>
            {t(prechecking.busy ? 'computer.sharedBase.prechecking' : 'computer.sharedBase.precheck')}
          </Button>
        )}
        {bridge.setSharedBase && (
          <Button variant="primary" disabled={busy} onClick={() => save(true)}>
            {t(enabled ? 'computer.sharedBase.save' : 'computer.sharedBase.enable')}
          </Button>
        )}
        {bridge.setSharedBase && enabled && (
          <Button disabled={busy} onClick={() => save(false)}>
            {t('computer.sharedBase.disable')}
          </Button>
        )}
      </div>
      <PrecheckBox precheck={precheck} />
      {desktopBridge()?.platform === 'linux' && <LinuxSlotsBox bridge={bridge} busy={busy} act={act} ask={ask} />}
      {error && <FieldError>{error}</FieldError>}
    </Section>
  )
}

function PrecheckBox({ precheck }: { precheck: SharedBasePrecheck | null }) {
  const t = useTranslate()
  const summary = sharedBasePrecheckSummary(precheck)
  if (!summary) return null
  return (
    <div role="status">
      <Callout>
        <Badge tone={summary.tone} dot>
          {summary.headline}
        </Badge>
        {summary.details.length > 0 && (
          <ul>
            {summary.details.map((detail) => (
              <li key={detail}>{detail}</li>
            ))}
          </ul>
        )}
        {summary.enableCommand && (
          <p>
            {t('computer.sharedBase.command')}
            <code className="kv-setup-value">{summary.enableCommand}</code>
          </p>
        )}
      </Callout>
    </div>
  )
}

function LinuxSlotsBox({ bridge, busy, act, ask }: HelperControls & Pick<ReturnType<typeof useSectionAction>, 'ask'>) {
  const t = useTranslate()
  const [slots, setSlots] = useState<LinuxSlotsCheck | null>(null)
  if (!bridge.checkLinuxSlots && !bridge.installLinuxSlots) return null

  const check = () => ask(async () => setSlots((await bridge.checkLinuxSlots?.()) ?? null))
  const install = () =>
    act(async () => {
      setSlots((await bridge.installLinuxSlots?.()) ?? null)
      return null
    })
  return (
    <Callout>
      <div className="kv-actions" role="status">
        <b>{t('computer.sharedBase.linuxTitle')}</b>
        {slots && (
          <Badge tone={slots.ready ? 'green' : 'amber'} dot>
            {t(slots.ready ? 'computer.sharedBase.linuxReady' : 'computer.sharedBase.linuxNotReady')}
          </Badge>
        )}
        <span>{linuxSlotsSummary(slots)}</span>
      </div>
      <div className="kv-actions">
        {bridge.checkLinuxSlots && (
          <Button disabled={busy} onClick={check}>
            {t('computer.sharedBase.linuxCheck')}
          </Button>
        )}
        {bridge.installLinuxSlots && !slots?.ready && (
          <Button variant="primary" disabled={busy} onClick={install}>
            {t('computer.sharedBase.linuxInstall')}
          </Button>
        )}
      </div>
    </Callout>
  )
}
