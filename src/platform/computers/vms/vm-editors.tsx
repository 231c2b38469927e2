import { type ReactNode, useState } from 'react'
import type { EmployeeVm, VmPowerPolicy } from '@/core/api/platform/computers'
import { toggled } from '@/core/rules/lists'
import { DEFAULT_IDLE_MINUTES, IDLE_MINUTES } from '@/core/rules/platform/vms'
import { ChoiceField, TextField } from '@/ui/console/fields'
import { FieldGroup } from '@/ui/forms/form-field'
import { Checkbox } from '@/ui/forms/toggle'
import { PlatformAdminApi } from '../../api'
import { ConsoleForm, SubmitRow } from '../../shared/form'
import { useAnswer } from '../../shared/hooks'
import { LoadState } from '../../shared/widgets'

interface EditorProps<Values extends unknown[]> {
  vm: EmployeeVm
  busy: boolean
  onSave(...values: Values): void
}

export function VmPowerPolicyForm({ vm, busy, onSave }: EditorProps<[VmPowerPolicy, minutes: number]>) {
  const [policy, setPolicy] = useState(vm.powerPolicy ?? 'always_on')
  const [text, setText] = useState(String(vm.idleSleepMinutes ?? DEFAULT_IDLE_MINUTES))
  const minutes = Number(text)
  const fits = Number.isInteger(minutes) && minutes >= IDLE_MINUTES.min && minutes <= IDLE_MINUTES.max
  return (
    <ConsoleForm label="电源策略" busy={busy} onSubmit={() => onSave(policy, minutes)}>
      <FieldGroup
        label="电源策略"
        hint="有运行中任务、待投递消息或人工正在接管桌面时不会触发休眠；停机期间保留完整磁盘与浏览器登录态。"
      >
        <ChoiceField
          label="运行模式"
          value={policy}
          onChange={setPolicy}
          choices={{ always_on: '常驻运行', on_demand: '按需休眠（空闲自动停机保盘，收到工作消息自动唤醒）' }}
        />
        {policy === 'on_demand' && (
          <TextField
            label="空闲停机阈值（分钟，5–1440）"
            type="number"
            {...IDLE_MINUTES}
            value={text}
            onChange={setText}
          />
        )}
      </FieldGroup>
      <SubmitRow size="small" disabled={policy === 'on_demand' && !fits}>
        保存
      </SubmitRow>
    </ConsoleForm>
  )
}

export function VmSoftwareForm({ vm, busy, onSave }: EditorProps<[software: string[]]>) {
  const [chosen, setChosen] = useState(vm.software ?? [])
  return (
    <ConsoleForm label="另外要装的软件" busy={busy} onSubmit={() => onSave(chosen)}>
      <SoftwareChoice
        legend="另外要装的软件"
        note="。模板要求的程序会一直保留；取消勾选不会卸载已装好的软件。"
        chosen={chosen}
        onChange={setChosen}
      >
        <SubmitRow size="small">保存</SubmitRow>
      </SoftwareChoice>
    </ConsoleForm>
  )
}

interface SoftwareChoiceProps {
  legend: string
  /** Follows the list of what every VM carries. */
  note: string
  chosen: string[]
  onChange(chosen: string[]): void
  /** Shown below the choice, and not before it. */
  children?: ReactNode
}

export function SoftwareChoice({ legend, note, chosen, onChange, children }: SoftwareChoiceProps) {
  const catalogue = useAnswer(PlatformAdminApi.vmSoftware)
  if (!catalogue.data) return <LoadState of={catalogue} />
  const { software, base } = catalogue.data
  const carried = software.filter(({ id }) => base.includes(id)).map(({ label }) => label.split('（')[0])
  return (
    <>
      <FieldGroup label={legend} hint={`每台都带 ${carried.join('、')}${note}`}>
        {software
          .filter(({ id }) => !base.includes(id))
          .map(({ id, label, sizeMb }) => (
            <Checkbox
              key={id}
              label={
                <span>
                  {label} <span className="kv-hint">约 {sizeMb} MB</span>
                </span>
              }
              checked={chosen.includes(id)}
              onCheckedChange={(on) => onChange(toggled(chosen, id, on))}
            />
          ))}
      </FieldGroup>
      {children}
    </>
  )
}
