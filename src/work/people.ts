import { useMemo } from 'react'
import type { Named } from '@/core/api/common'
import { activeParticipants } from '@/core/chat/participant'
import { useLocaleCode } from '@/core/i18n'
import { useParticipants } from '@/core/stores/participants'

export function useActivePeople() {
  const byId = useParticipants((participants) => participants.byId)
  return useMemo(() => activeParticipants(Object.values(byId)), [byId])
}

export function usePeopleEmployeesFirst() {
  const locale = useLocaleCode()
  return useActivePeople().toSorted((a, b) => a.kind.localeCompare(b.kind) || a.name.localeCompare(b.name, locale))
}

/** A picker's choices, after one for none of them. */
export const optionsOf = (none: string, records: readonly Named[]) => [
  { value: '', label: none },
  ...records.map(({ id, name }) => ({ value: id, label: name })),
]
