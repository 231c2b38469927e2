// What a conversation's call button does right now.
import type { LiveCall } from '../../api/live/live-calls'
import { isCallOngoing } from './live-call'

type ListedCall = Pick<LiveCall, 'id' | 'state' | 'startedBy'>

/** The person's own comes first. */
export function findOngoingCall<Call extends ListedCall>(calls: readonly Call[], meId: string | null): Call | null {
  const ongoing = calls.filter(isCallOngoing)
  return ongoing.find(({ startedBy }) => startedBy === meId) ?? ongoing[0] ?? null
}

export type CallButtonState = 'mine' | 'selfBusy' | 'agentBusy' | 'rejoin' | 'idle'

interface CallButtonFacts {
  conversationId: string
  meId: string | null
  ongoing: ListedCall | null
  /** The call that this client is running. */
  session: { conversationId: string } | null
  agentStatus: { busy: boolean } | null
}

export function callButtonState({
  conversationId,
  meId,
  ongoing,
  session,
  agentStatus,
}: CallButtonFacts): CallButtonState {
  if (session) return session.conversationId === conversationId ? 'mine' : 'selfBusy'
  if (ongoing) return ongoing.startedBy === meId ? 'rejoin' : 'agentBusy'
  return agentStatus?.busy ? 'agentBusy' : 'idle'
}

/** Joining a call that is open on another of the person's devices takes it over. */
export const rejoinMode = ({ online }: { online?: boolean }) => (online === true ? 'transfer' : 'rejoin')

export const isCallPhaseActive = (phase: string | null | undefined) =>
  phase === 'starting' || phase === 'connecting' || phase === 'live' || phase === 'reconnecting'

/** Only of a start that failed before there was a call. */
export const callStartErrorCode = ({
  phase,
  call,
  error,
}: {
  phase: string
  call?: object | null
  error?: { code?: string } | null
}) => (phase === 'failed' && !call ? (error?.code ?? 'unknown') : null)
