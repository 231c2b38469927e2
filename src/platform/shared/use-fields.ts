import { type ChangeEvent, useState } from 'react'

/** A form's texts. Spread `input(name)` on an input, `choice(name)` on a select and `day(name)` on a `DayField`. */
export function useFields<Fields extends Record<string, string>>(initial: () => Fields, onEdit?: () => void) {
  const [fields, setFields] = useState(initial)

  function edit(changes: Partial<Fields>) {
    setFields((held) => ({ ...held, ...changes }))
    onEdit?.()
  }
  const set = (name: keyof Fields, value: string) => edit({ [name]: value } as Partial<Fields>)

  return {
    fields,
    edit,
    input: (name: keyof Fields) => ({
      value: fields[name],
      onChange: ({ target }: ChangeEvent<HTMLInputElement | HTMLTextAreaElement>) => set(name, target.value),
    }),
    day: (name: keyof Fields) => ({ value: fields[name] as string, onChange: (value: string) => set(name, value) }),
    choice: (name: keyof Fields) => ({
      value: fields[name] as string,
      onValueChange: (value: string) => set(name, value),
    }),
  }
}

export const optionsOf = (labels: Record<string, string>) =>
  Object.entries(labels).map(([value, label]) => ({ value, label }))
