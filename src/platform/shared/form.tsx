// The operators' forms and their fields.

import type { ComponentProps, ReactNode } from 'react'
import { Button } from '@/ui/button'
import { DateTimePicker } from '@/ui/forms/date-time-picker'
import { FormField } from '@/ui/forms/form-field'
import { Input } from '@/ui/forms/input'
import { Select } from '@/ui/forms/select'
import { submitting } from '@/ui/forms/submitting'

interface ConsoleFormProps {
  /** For a button outside, at a drawer's foot. */
  id?: string
  label: string
  busy: boolean
  onSubmit(): void
  children: ReactNode
}

/** While its request runs, nothing in it can be changed or pressed. */
export function ConsoleForm({ id, label, busy, onSubmit, children }: ConsoleFormProps) {
  return (
    <form id={id} aria-label={label} onSubmit={submitting(onSubmit)}>
      <fieldset disabled={busy} className="kv-console-form">
        {children}
      </fieldset>
    </form>
  )
}

export function SubmitRow({ onCancel, ...button }: ComponentProps<typeof Button> & { onCancel?(): void }) {
  return (
    <div className="kv-actions">
      <Button type="submit" variant="primary" {...button} />
      {onCancel && <Button onClick={onCancel}>取消</Button>}
    </div>
  )
}

export function FormProblems({ problems }: { problems: string[] }) {
  if (problems.length === 0) return null
  return (
    <div role="alert" className="kv-note kv-note-alarm">
      {problems.map((problem) => (
        <p key={problem}>{problem}</p>
      ))}
    </div>
  )
}

interface FieldProps<Value> {
  label: string
  hint?: ReactNode
  className?: string
  value: Value
  onChange(value: NoInfer<Value>): void
}

export function TextField({
  label,
  hint,
  className,
  onChange,
  ...input
}: FieldProps<string> & Omit<ComponentProps<'input'>, 'onChange'>) {
  return (
    <FormField label={label} hint={hint} className={className}>
      <Input {...input} onChange={(event) => onChange(event.target.value)} />
    </FormField>
  )
}

/** A day, as "YYYY-MM-DD". */
export const DayField = ({
  label,
  value,
  error,
  allowClear,
  onChange,
}: Pick<FieldProps<string>, 'label' | 'value' | 'onChange'> & { error?: ReactNode; allowClear?: boolean }) => (
  <FormField label={label} error={error}>
    <DateTimePicker
      mode="date"
      value={value}
      allowClear={allowClear}
      onChange={(time) => onChange(time.slice(0, 10))}
    />
  </FormField>
)

interface ChoiceFieldProps<Value extends string> extends FieldProps<Value> {
  choices: readonly (readonly [value: NoInfer<Value>, label: string, disabled?: boolean])[]
  /** The label of a first choice whose value is empty. */
  none?: string
  disabled?: boolean
}

export function ChoiceField<Value extends string>({
  label,
  hint,
  className,
  choices,
  none,
  onChange,
  ...select
}: ChoiceFieldProps<Value>) {
  const options = choices.map(([value, text, disabled]) => ({ value, label: text, disabled }))
  return (
    <FormField label={label} hint={hint} className={className}>
      <Select
        {...select}
        ariaLabel={label}
        options={none ? [{ value: '' as Value, label: none }, ...options] : options}
        onValueChange={onChange}
      />
    </FormField>
  )
}
