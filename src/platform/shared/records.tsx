// Tables whose cells hold several lines, and the small forms that go with them.

import { type ComponentProps, Fragment, type ReactNode } from 'react'
import { Button } from '@/ui/button'
import { DateTimePicker } from '@/ui/forms/date-time-picker'
import { FormField } from '@/ui/forms/form-field'
import { Input } from '@/ui/forms/input'
import { Select } from '@/ui/forms/select'
import { submitting } from '@/ui/forms/submitting'
import { DataTable } from '@/ui/table/data-table'
import './records.css'

export const bracketed = (text: string | null | undefined) => (text ? `（${text}）` : '')

/** On a phone, or when `stacked`, its rows stack and each cell carries its column's title. */
export function RecordTable<Row>({
  columns,
  stacked,
  ...table
}: ComponentProps<typeof DataTable<Row, string>> & { stacked?: boolean }) {
  const labelled = columns.map((column) => ({
    phoneLabel: typeof column.head === 'string' ? column.head : undefined,
    ...column,
  }))
  return (
    <div className={stacked ? 'kv-records kv-records-stacked' : 'kv-records'}>
      <DataTable {...table} columns={labelled} />
    </div>
  )
}

/** A cell's first line, and below it in small print those of the others that there are. */
export const lines = (first: ReactNode, ...rest: ReactNode[]) => (
  <>
    {first}
    {rest.map((line, index) => (line ? <small key={index}>{line}</small> : null))}
  </>
)

/** A first line that somebody typed. It breaks anywhere, but an address rather after a dot or a slash. */
export const typed = (text: string | undefined) =>
  text && (
    <span className="kv-typed">
      {text.split(/(?<=[./])(?=\w)/).map((part, index) => (
        <Fragment key={index}>
          {part}
          <wbr />
        </Fragment>
      ))}
    </span>
  )

export const muted = (text: ReactNode) => <span className="kv-none">{text}</span>
export const warning = (text: ReactNode) => text && <span className="kv-text-amber">{text}</span>
export const alarm = (text: ReactNode) => <span className="kv-text-red">{text}</span>

export const SmallButton = (props: ComponentProps<typeof Button>) => <Button size="small" {...props} />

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

/** A section of a card or a drawer. */
export function Subsection({ title, hint, children }: { title: string; hint?: ReactNode; children?: ReactNode }) {
  return (
    <section className="kv-section">
      <h3 className="kv-label-small">{title}</h3>
      {hint && <p className="kv-hint">{hint}</p>}
      {children}
    </section>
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
