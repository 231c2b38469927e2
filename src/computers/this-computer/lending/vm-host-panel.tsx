import { useState } from 'react'
import type { VmHostStatus } from '@/core/device/computer-helper'
import { useTranslate } from '@/core/i18n'
import { Badge } from '@/ui/badge'
import { Button } from '@/ui/button'
import { FieldError, FormField } from '@/ui/forms/form-field'
import { TextArea } from '@/ui/forms/input'
import { InfoNote } from '@/ui/info-note'
import { type HelperControls, useSectionAction } from '../helper-action'
import { Section } from '../parts'
import { MacVmTemplateCard } from './mac-vm-template-card'
import { useNumberFields } from './number-fields'
import { MIB_PER_GIB, machineGiB, parseLanAllow, startingBudget } from './resources'

const STATE_TONES = { on: 'green', stopped: 'amber', off: 'gray' } as const

/** The budget within which the platform may open employees' virtual machines here. */
export function VmHostPanel({ vmHost, bridge, busy, ...screen }: HelperControls & { vmHost: VmHostStatus }) {
  const t = useTranslate()
  const { error, act } = useSectionAction(screen.act)
  const { number, field } = useNumberFields(startingBudget(vmHost))
  const [lanAllow, setLanAllow] = useState(vmHost.lanAllow?.join('\n') ?? '')

  const { enabled, cpus, limaInstalled, macTemplate } = vmHost
  const windows = vmHost.os === 'win32'
  const hyperv = windows ? vmHost.hyperv : undefined
  const memory = machineGiB(vmHost)
  const state = !enabled ? 'off' : vmHost.running ? 'on' : 'stopped'
  const warnings = [
    !limaInstalled && t('computer.vmHost.needLima'),
    hyperv && !hyperv.available && t('computer.vmHost.needHyperV'),
    hyperv?.available && hyperv.member && !hyperv.active && t('computer.vmHost.needSignIn'),
    enabled && vmHost.error,
  ].filter(Boolean)

  function save() {
    const budget = {
      cpus: number('cpus'),
      memoryMib: number('memory') * MIB_PER_GIB,
      diskGib: number('disk'),
      maxVms: number('maxVms'),
    }
    void act(() => bridge.setVmHost?.({ enabled: true, budget, lanAllow: parseLanAllow(lanAllow) }))
  }

  const badge = (
    <Badge tone={STATE_TONES[state]} dot>
      {t(`computer.vmHost.${state}`)}
    </Badge>
  )
  return (
    <Section title={t('computer.vmHost.title')} badge={badge}>
      <p className="kv-secondary">{t(windows ? 'computer.vmHost.bodyWin' : 'computer.vmHost.body')}</p>
      <div className="kv-setup-fields">
        {field('cpus', t('computer.vmHost.cpus'), 1, cpus)}
        {field('memory', t('computer.vmHost.memory'), 1, memory)}
        {field('disk', t('computer.vmHost.disk'), 10, 4096)}
        {field('maxVms', t('computer.vmHost.maxVms'), 1, 16)}
        <p className="kv-hint">
          {t(windows ? 'computer.vmHost.machineWin' : 'computer.vmHost.machine', { cpus, memory })}
        </p>
      </div>
      <FormField label={t('computer.vmHost.lanAllow')} hint={t('computer.vmHost.lanAllowHint')}>
        <TextArea
          data-kept
          rows={3}
          placeholder="192.168.1.20:8080"
          spellCheck={false}
          value={lanAllow}
          onChange={({ target }) => setLanAllow(target.value)}
        />
      </FormField>
      {warnings.map((warning, index) => (
        <InfoNote key={index} tone="warn">
          {warning}
        </InfoNote>
      ))}
      <div className="kv-actions">
        <Button variant="primary" disabled={busy || !limaInstalled} onClick={save}>
          {t(enabled ? 'computer.vmHost.save' : 'computer.vmHost.enable')}
        </Button>
        {enabled && (
          <Button disabled={busy} onClick={() => act(() => bridge.setVmHost?.({ enabled: false }))}>
            {t('computer.vmHost.disable')}
          </Button>
        )}
      </div>
      {error && <FieldError>{error}</FieldError>}
      {enabled && <p className="kv-hint">{t('computer.vmHost.disableHint')}</p>}
      {enabled && macTemplate && macTemplate.state !== 'none' && <MacVmTemplateCard template={macTemplate} />}
    </Section>
  )
}
