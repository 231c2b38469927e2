import type { ApiParticipant } from '../../api/company/participants'

type Candidate = Pick<ApiParticipant, 'id' | 'kind' | 'departedAt'>
export type UsableAgentFilter = (participant: Candidate) => boolean

/** Nobody is hidden before the list has arrived; the server refuses what a person may not do anyway. */
export const usableAgentFilter =
  (loaded: boolean, outOfScope: ReadonlySet<string>): UsableAgentFilter =>
  ({ id, kind }) =>
    !loaded || kind === 'human' || !outOfScope.has(id)

/** The employees that a picker may offer. */
export const filterUsableAgents = <Participant extends Candidate>(
  participants: readonly Participant[],
  isUsable: UsableAgentFilter,
) =>
  participants.filter((participant) => participant.kind === 'agent' && !participant.departedAt && isUsable(participant))
