// The operators' forms and their fields.

import type { ComponentProps, ReactNode } from 'react'
import { Button } from '@/ui/button'
import { DateTimePicker } from '@/ui/forms/date-time-picker'
import { FormField } from '@/ui/forms/form-field'
import { Input, TextArea } from '@/ui/forms/input'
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
  error?: ReactNode
  className?: string
  value: Value
  onChange(value: NoInfer<Value>): void
}

type TextProps<Tag extends 'input' | 'textarea'> = FieldProps<string> & Omit<ComponentProps<Tag>, 'onChange'>

export const TextField = ({ label, hint, error, className, onChange, ...input }: TextProps<'input'>) => (
  <FormField {...{ label, hint, error, className }}>
    <Input {...input} onChange={({ target }) => onChange(target.value)} />
  </FormField>
)

export const AreaField = ({ label, hint, error, className, onChange, ...area }: TextProps<'textarea'>) => (
  <FormField {...{ label, hint, error, className }}>
    <TextArea {...area} onChange={({ target }) => onChange(target.value)} />
  </FormField>
)

/** A day, as "YYYY-MM-DD". */
export const DayField = ({
  label,
  value,
  error,
  allowClear,
  onChange,
}: FieldProps<string> & { allowClear?: boolean }) => (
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
  /** Labels by value, or one by one. */
  choices:
    | Readonly<Record<NoInfer<Value>, string>>
    | readonly (readonly [value: NoInfer<Value>, label: string, disabled?: boolean])[]
  /** The label of a first choice whose value is empty. */
  none?: string
  disabled?: boolean
}

export function ChoiceField<Value extends string>(props: ChoiceFieldProps<Value>) {
  const { label, hint, error, className, choices, none, onChange, ...select } = props
  const entries = (Array.isArray(choices) ? choices : Object.entries(choices)) as [Value, string, boolean?][]
  const options = entries.map(([value, text, disabled]) => ({ value, label: text, disabled }))
  return (
    <FormField {...{ label, hint, error, className }}>
      <Select
        {...select}
        ariaLabel={label}
        options={none ? [{ value: '' as Value, label: none }, ...options] : options}
        onValueChange={onChange}
      />
    </FormField>
  )
}
