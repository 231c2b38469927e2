import { useState } from 'react'

/** Lists are sets here. */
const fingerprint = (value: unknown) => JSON.stringify(Array.isArray(value) ? value.toSorted() : value)
export const sameValue = (a: unknown, b: unknown) => fingerprint(a) === fingerprint(b)

/**
 * Edits over a record that may be reloaded at any time. A field that nobody has touched follows the record, and so does
 * one whose edit the record has caught up with: a form never turns dirty by itself.
 */
export function useDraft<Fields extends object>(saved: Fields) {
  const [edits, setEdits] = useState<Partial<Fields>>({})
  const open = Object.entries(edits).filter(([name, value]) => !sameValue(value, saved[name as keyof Fields]))
  if (open.length < Object.keys(edits).length) setEdits(Object.fromEntries(open) as Partial<Fields>)

  return {
    fields: { ...saved, ...edits },
    dirty: open.length > 0,
    edit: (changes: Partial<Fields>) => setEdits((held) => ({ ...held, ...changes })),
    discard: () => setEdits({}),
  }
}
