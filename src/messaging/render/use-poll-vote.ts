import { useState } from 'react'
import { api } from '@/core/api'
import type { Poll, PollTally } from '@/core/api/chat/messages'
import { errorMessage } from '@/core/errors'
import { translateBase } from '@/core/i18n'
import { toggled } from '@/core/rules/lists'
import { useUserId } from '@/core/session/session'
import { useRequest } from '@/ui/use-request'

const sameChoice = (a: string[], b: string[]) => a.length === b.length && a.every((id) => b.includes(id))

/** One person's side of a poll. A single choice is sent at once; several are gathered until `submit`. */
export function usePollVote(messageId: string, { mode }: Poll, tallies: PollTally[]) {
  const me = useUserId()
  const [pending, setPending] = useState<string[] | null>(null)
  const { busy, error, run, setError } = useRequest(
    (failure) => errorMessage(failure) || translateBase('pollBubble.voteFailed'),
  )
  const votes = tallies.filter(({ voterIds }) => me && voterIds.includes(me)).map(({ optionId }) => optionId)
  const selection = pending ?? votes

  async function send(optionIds: string[]) {
    setPending(optionIds)
    await run(async () => {
      await api.castPollVote(messageId, optionIds)
      setPending(null)
    })
  }

  function choose(id: string) {
    if (busy) return
    if (mode === 'single') void send(sameChoice(votes, [id]) ? [] : [id])
    else setPending(toggled(selection, id))
  }

  function reset() {
    setPending(null)
    setError(null)
  }

  const unsent = mode === 'multi' && !sameChoice(selection, votes)
  return { selection, hasVoted: votes.length > 0, unsent, busy, error, choose, reset, submit: () => send(selection) }
}
