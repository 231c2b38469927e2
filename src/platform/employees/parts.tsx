// What the employee screens are put together from.
import { type ReactNode, useState } from 'react'
import type { PlatformComputer, PlatformEmployee } from '@/core/api/platform/fleet'
import { type ComputerAssignmentGroups, computerOptionLabel } from '@/core/rules/computers/placement'
import { lookUp } from '@/core/rules/values'
import { FormField } from '@/ui/forms/form-field'
import { Select } from '@/ui/forms/select'
import { InfoNote } from '@/ui/info-note'
import { Fold } from '@/ui/page/fold'
import { runtimeLocationLabel, statusLabel } from '../shared/labels'
import { warning } from '../shared/records'
import { ModelRuntimeIssueLabels } from './employee-texts'
import './employees.css'

export interface EmployeeOfCompany {
  companyId: string
  agentId: string
}

interface DisclosureProps {
  title: string
  extra?: ReactNode
  initiallyOpen?: boolean
  children: ReactNode
}

/** Its body is made at the first opening, and kept from then on. */
export function EmployeeDisclosure({ title, extra, initiallyOpen = false, children }: DisclosureProps) {
  const [open] = useState(initiallyOpen)
  const [opened, setOpened] = useState(open)
  return (
    <Fold
      className="kv-card kp-employee-disclosure"
      open={open}
      onToggle={() => setOpened(true)}
      summary={
        <>
          <b>{title}</b>
          {extra}
        </>
      }
    >
      {opened && <div className="kv-section">{children}</div>}
    </Fold>
  )
}

interface RadioCardsProps<Value> {
  label: string
  name: string
  value: Value
  options: { value: Value; title: ReactNode; extra?: ReactNode; description?: ReactNode; disabled?: boolean }[]
  disabled?: boolean
  compact?: boolean
  onChange(value: Value): void
}

export function RadioCards<Value extends string>(props: RadioCardsProps<Value>) {
  const { label, name, value, options, disabled, compact, onChange } = props
  return (
    <div role="radiogroup" aria-label={label} className="kv-radio-cards" data-compact={compact || undefined}>
      {options.map((option) => (
        <label key={option.value} className="kv-card kv-option">
          <input
            type="radio"
            name={name}
            checked={option.value === value}
            disabled={disabled || option.disabled}
            onChange={() => onChange(option.value)}
          />
          <span className="kv-actions">
            <b className="kv-row-title">{option.title}</b>
            {option.extra}
          </span>
          {option.description && <span>{option.description}</span>}
        </label>
      ))}
    </div>
  )
}

interface ComputerFieldProps {
  offered: ComputerAssignmentGroups<PlatformComputer>
  /** The label of the first choice, whose value is empty. */
  none: string
  hint?: ReactNode
  tagOf?(computer: PlatformComputer): string
  value: string
  disabled?: boolean
  onValueChange(computerId: string): void
}

export function ComputerField({ offered, none, hint, tagOf, ...select }: ComputerFieldProps) {
  const options = offered.groups.flatMap(({ label: group, computers }) =>
    computers.map((computer) => ({
      group,
      value: computer.id,
      label: computerOptionLabel(computer, {
        statusText: statusLabel(computer.status),
        runtimeText: runtimeLocationLabel(computer.kind),
        browserTag: tagOf?.(computer),
      }),
    })),
  )
  return (
    <FormField label="目标电脑" hint={hint}>
      <Select {...select} ariaLabel="目标电脑" options={[{ value: '', label: none }, ...options]} />
    </FormField>
  )
}

interface IssueProps {
  issue: PlatformEmployee['modelRuntimeIssue']
  detailed?: boolean
}

export function ModelRuntimeIssueNotice({ issue, detailed }: IssueProps) {
  const { label, help } = lookUp(ModelRuntimeIssueLabels, issue) ?? {}
  const warns = issue === 'upgrade_required'
  if (!label) return null
  if (!detailed) return <small>{warns ? warning(label) : label}</small>
  return (
    <InfoNote role="status" tone={warns ? 'warn' : 'quiet'}>
      <b>{label}。</b>
      {help}
    </InfoNote>
  )
}
