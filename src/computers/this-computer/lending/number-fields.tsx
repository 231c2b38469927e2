import { useState } from 'react'
import { FormField } from '@/ui/forms/form-field'
import { Input } from '@/ui/forms/input'

/** Numbers that start from the status and are the person's from then on: no later status overwrites them. */
export function useNumberFields<Name extends string>(starting: Record<Name, number>) {
  const [typed, setTyped] = useState<Record<Name, number | string>>(starting)
  return {
    number: (name: Name) => Number(typed[name]),
    field: (name: Name, label: string, min: number, max: number) => (
      <FormField label={label}>
        <Input
          data-kept
          type="number"
          min={min}
          max={max}
          value={typed[name]}
          onChange={({ target }) => setTyped({ ...typed, [name]: target.value })}
        />
      </FormField>
    ),
  }
}
