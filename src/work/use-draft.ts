import { useState } from 'react'

/** A form over a record that may be refreshed: only the fields that the person hasn't touched follow it. */
export function useDraft<Fields extends object>(stored: Fields) {
  const [touched, setTouched] = useState<Partial<Fields>>({})
  const values = { ...stored, ...touched }
  const names = Object.keys(touched) as (keyof Fields)[]
  return {
    values,
    isDirty: names.some((name) => touched[name] !== stored[name]),
    set: (changes: Partial<Fields>) => setTouched((held) => ({ ...held, ...changes })),
    /** After a save. What was typed while it travelled stays. */
    settle: (saved: Partial<Fields>) =>
      setTouched(
        (held) =>
          Object.fromEntries(
            Object.entries(held).filter(([name, value]) => saved[name as keyof Fields] !== value),
          ) as Partial<Fields>,
      ),
  }
}
