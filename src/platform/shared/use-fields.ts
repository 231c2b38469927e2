import { useRef, useState } from 'react'

/** What a form holds. Spread `field(name)` on the field that shows it. */
export function useFields<Fields extends object>(initial: () => Fields, onEdit?: () => void) {
  const [fields, setFields] = useState(initial)
  const edited = useRef(new Set<string>())

  function edit(changes: Partial<Fields>) {
    for (const name of Object.keys(changes)) edited.current.add(name)
    setFields((held) => ({ ...held, ...changes }))
    onEdit?.()
  }
  const field = <Name extends keyof Fields>(name: Name) => ({
    value: fields[name],
    onChange: (value: Fields[Name]) => edit({ [name]: value } as unknown as Partial<Fields>),
  })
  /** Also true for one that is empty again. */
  const isEdited = (name: keyof Fields & string) => edited.current.has(name)
  return { fields, edit, field, isEdited }
}
