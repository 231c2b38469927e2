import { type ChangeEvent, type ReactNode, useState } from 'react'
import type { Evidence } from '@/core/api/work/shipping'
import { Button, type ButtonProps } from '@/ui/button'
import { Card } from '@/ui/card'
import { FieldGroup } from '@/ui/forms/form-field'
import { Input } from '@/ui/forms/input'
import { submitting } from '@/ui/forms/submitting'
import { Checkbox } from '@/ui/forms/toggle'
import { IconPlus } from '@/ui/icons'
import { useActivePeople } from '../people'
import { useShipping } from './store'

export const spaced = (value: string) => value.replaceAll('_', ' ')
export const plainOptions = <Value extends string>(values: readonly Value[]) =>
  values.map((value) => ({ value, label: spaced(value) }))
export const evidenceOf = (note: string): Evidence[] => [{ note: note.trim(), capturedAt: new Date().toISOString() }]

/** Ties a text field to a draft. */
export const textOf =
  <Fields,>({ values, set }: { values: Fields; set(changes: Partial<Fields>): void }) =>
  (name: keyof Fields, label?: string) => ({
    'aria-label': label,
    placeholder: label,
    value: String(values[name] ?? ''),
    onChange: ({ target }: ChangeEvent<HTMLInputElement | HTMLTextAreaElement>) =>
      set({ [name]: target.value } as Partial<Fields>),
  })

/** Waits while any change is being saved, so that none is sent twice. */
export function ShipButton({ disabled, ...button }: ButtonProps) {
  const saving = useShipping((shipping) => shipping.saving)
  return <Button size="small" disabled={disabled || saving} {...button} />
}

export function ShipSection({
  eyebrow,
  title,
  action,
  children,
}: {
  eyebrow: string
  title: string
  action?: ReactNode
  children: ReactNode
}) {
  return (
    <Card className="kv-ship-section" aria-label={title}>
      <header>
        <div>
          <small>{eyebrow}</small>
          <h2 className="kv-card-title">{title}</h2>
        </div>
        {typeof action === 'string' ? <span className="kv-hint">{action}</span> : action}
      </header>
      {children}
    </Card>
  )
}

export function AddForm({
  label,
  button,
  onAdd,
  children,
}: {
  label: string
  button: string
  onAdd(text: string): Promise<boolean>
  children?: ReactNode
}) {
  const [text, setText] = useState('')
  async function add() {
    if (await onAdd(text)) setText((now) => (now === text ? '' : now))
  }
  return (
    <form className="kv-ship-add" onSubmit={submitting(add)}>
      <Input
        inputSize="sm"
        aria-label={label}
        placeholder={label}
        value={text}
        onChange={({ target }) => setText(target.value)}
      />
      {children}
      <ShipButton type="submit" icon={<IconPlus />} disabled={!text.trim()}>
        {button}
      </ShipButton>
    </form>
  )
}

export function BuildersField({
  label,
  ids,
  onChange,
}: {
  label: string
  ids: string[]
  onChange(ids: string[]): void
}) {
  return (
    <FieldGroup label={label}>
      <div className="kv-ship-builders">
        {useActivePeople().map(({ id, name }) => (
          <Checkbox
            key={id}
            label={
              <>
                {name} <small className="kv-none">@{id}</small>
              </>
            }
            checked={ids.includes(id)}
            onCheckedChange={(on) => onChange(on ? [...ids, id] : ids.filter((each) => each !== id))}
          />
        ))}
      </div>
    </FieldGroup>
  )
}
