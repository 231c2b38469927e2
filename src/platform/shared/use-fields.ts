import { useState } from 'react'

/** What a form holds. Spread `field(name)` on the field that shows it. */
export function useFields<Fields extends object>(initial: () => Fields, onEdit?: () => void) {
  const [fields, setFields] = useState(initial)

  function edit(changes: Partial<Fields>) {
    setFields((held) => ({ ...held, ...changes }))
    onEdit?.()
  }
  const field = <Name extends keyof Fields>(name: Name) => ({
    value: fields[name],
    onChange: (value: Fields[Name]) => edit({ [name]: value } as unknown as Partial<Fields>),
  })
  return { fields, edit, field }
}
