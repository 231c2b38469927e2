import type { ComponentProps, ReactNode } from 'react'
import { Button } from '@/ui/button'
import { DateTimePicker } from '@/ui/forms/date-time-picker'
import { FormField } from '@/ui/forms/form-field'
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
    <div className="kv-actions kv-submit">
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

interface DayFieldProps {
  label: string
  error?: ReactNode
  allowClear?: boolean
  /** As "YYYY-MM-DD". */
  value: string
  onChange(day: string): void
}

/** One that can't be cleared must be filled, and says so: its form can't be sent before. */
export const DayField = ({ label, error, onChange, ...picker }: DayFieldProps) => (
  <FormField label={label} error={error}>
    <DateTimePicker
      {...picker}
      mode="date"
      placeholder={picker.allowClear ? undefined : '请选择日期'}
      onChange={(time) => onChange(time.slice(0, 10))}
    />
  </FormField>
)
