import { useState } from 'react'
import { extendedApi } from '../api/extended'
import type { CredentialHandoff } from '../api/inbox/credential-handoffs'
import { useResource } from '../resource'
import { HANDOFF_POLL_MS, OPEN_HANDOFF_STATUSES } from '../rules/inbox/credential-handoffs'
import { usePoll } from '../use-poll'

const isOpen = (card: CredentialHandoff | undefined) =>
  card !== undefined && OPEN_HANDOFF_STATUSES.includes(card.status)

/** One request for a credential, polled while it is open. `gone`: it doesn't exist, or isn't this person's to see. */
export function useCredentialHandoff(id: string) {
  const { data, error, status, reload } = useResource(`handoff:${id}`, () => extendedApi.handoffCard(id))
  // A closed request never opens again, so no slower answer may replace the one that closed it.
  const [closed, setClosed] = useState<CredentialHandoff>()
  const card = closed ?? data?.card
  const gone = status === 403 || status === 404
  usePoll(!gone && isOpen(card), HANDOFF_POLL_MS, reload)

  function onChanged(changed?: CredentialHandoff) {
    if (changed && !isOpen(changed)) setClosed(changed)
    else reload()
  }

  return { card: gone ? undefined : card, gone, error, onChanged }
}
