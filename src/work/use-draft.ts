import { useState } from 'react'

/** A form over a record that may be refreshed: only the fields that the person hasn't touched follow it. */
export function useDraft<Fields extends object>(stored: Fields) {
  const [touched, setTouched] = useState<Partial<Fields>>({})
  const [begunFrom, setBegunFrom] = useState(stored)
  const values = { ...stored, ...touched }
  const names = Object.keys(touched) as (keyof Fields)[]
  return {
    values,
    /** The record, with what a touched field held at first: the person hasn't read what a colleague has saved since. */
    begunFrom: { ...stored, ...Object.fromEntries(names.map((name) => [name, begunFrom[name]])) },
    isDirty: names.some((name) => touched[name] !== stored[name]),
    set(changes: Partial<Fields>) {
      const first = (Object.keys(changes) as (keyof Fields)[]).filter((name) => !names.includes(name))
      setBegunFrom((held) => ({ ...held, ...Object.fromEntries(first.map((name) => [name, stored[name]])) }))
      setTouched((held) => ({ ...held, ...changes }))
    },
    /** After a save. What was typed while it travelled stays. */
    settle(saved: Partial<Fields>) {
      setBegunFrom((held) => ({ ...held, ...saved }))
      setTouched(
        (held) =>
          Object.fromEntries(
            Object.entries(held).filter(([name, value]) => saved[name as keyof Fields] !== value),
          ) as Partial<Fields>,
      )
    },
  }
}
