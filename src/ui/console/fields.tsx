// A control with its caption, which hands on what was entered.
import type { ComponentProps, ReactNode } from 'react'
import { FormField } from '../forms/form-field'
import { Input, TextArea } from '../forms/input'
import { Select } from '../forms/select'

interface FieldProps<Value> {
  label: string
  hint?: ReactNode
  error?: ReactNode
  className?: string
  value: Value
  onChange(value: NoInfer<Value>): void
}

type TextProps<Control extends typeof Input | typeof TextArea> = FieldProps<string> &
  Omit<ComponentProps<Control>, 'onChange'>

export const TextField = ({ label, hint, error, className, onChange, ...input }: TextProps<typeof Input>) => (
  <FormField {...{ label, hint, error, className }}>
    <Input {...input} onChange={({ target }) => onChange(target.value)} />
  </FormField>
)

export const AreaField = ({ label, hint, error, className, onChange, ...area }: TextProps<typeof TextArea>) => (
  <FormField {...{ label, hint, error, className }}>
    <TextArea {...area} onChange={({ target }) => onChange(target.value)} />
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
