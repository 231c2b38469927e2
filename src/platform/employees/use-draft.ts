import { useState } from 'react'
import type { PlatformEmployee } from '@/core/api/platform/fleet'
import { keepIfSame, overNewest } from '@/core/collections'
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
 * Edits over a record that may be reloaded at any time. They are carried over to the newer one, as `over` does for a save:
 * a half-edited list would bring back what a colleague has taken out of it.
 */
export function useDraft<Fields extends object>(saved: Fields, group?: (keyof Fields)[]) {
  const [draft, setDraft] = useState({ saved, fields: saved })
  const over = (newest: Fields) => overNewest(draft.saved, draft.fields, newest, group)
  if (keepIfSame(draft.saved, saved) !== draft.saved) setDraft({ saved, fields: over(saved) })

  const { fields } = draft
  return {
    fields,
    dirty: Object.entries(fields).some(([name, value]) => !sameValue(value, saved[name as keyof Fields])),
    over,
    edit: (changes: Partial<Fields>) => setDraft((held) => ({ ...held, fields: { ...held.fields, ...changes } })),
    discard: () => setDraft({ saved, fields: saved }),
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
