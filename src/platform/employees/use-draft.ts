import { useState } from 'react'
import type { PlatformEmployee } from '@/core/api/platform/fleet'
import { PlatformAdminApi } from '../api'
import { useAction } from '../shared/hooks'

/** Lists are sets here. */
const fingerprint = (value: unknown) => JSON.stringify(Array.isArray(value) ? value.toSorted() : value)
export const sameValue = (a: unknown, b: unknown) => fingerprint(a) === fingerprint(b)

/** As a colleague may have left the employee since it was read. */
export async function newestOf(companyId: string, employee: PlatformEmployee): Promise<PlatformEmployee> {
  const { employees } = await PlatformAdminApi.company(companyId)
  return employees.find(({ id }) => id === employee.id) ?? employee
}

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

/** One choice with a button that saves it. Choosing again takes the last outcome away. */
export function useChoice<Choice extends string>(saved: Choice, describe?: (failure: unknown) => string) {
  const action = useAction(describe)
  const { fields, dirty, edit, discard } = useDraft({ choice: saved })
  function choose(choice: Choice) {
    edit({ choice })
    action.setError(null)
    action.setNotice(null)
  }
  return { action, choice: fields.choice, dirty, choose, discard }
}
