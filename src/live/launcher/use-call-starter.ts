import { useResource } from '@/core/resource'
import { callButtonState, findOngoingCall } from '@/core/rules/live/call-button'
import { useUserId } from '@/core/session/session'
import { useLiveCall, useRunningCall } from '../call/store'
import { liveApi } from '../live-api'
import { rememberSceneChoice } from '../scene-choices'
import type { SceneChoice } from '../scenes'
import { useCallsRevision, useConversationCalls } from '../stores'
import type { CallTargets } from './call-targets'

/** Starts a call from elsewhere than the call button. Nothing while that isn't wanted, or no call can start. */
export function useCallStarter(conversationId: string, targets: CallTargets | null, enabled: boolean) {
  const [meId, session, agent] = [useUserId(), useRunningCall(), targets?.agents[0]]
  const ongoing = findOngoingCall(useConversationCalls(conversationId) ?? [], meId)
  const key = enabled && agent ? `call-status:${agent.agentId}` : null
  const revision = useCallsRevision(conversationId)
  const { data: agentStatus } = useResource(key, () => liveApi.agentStatus(agent?.agentId ?? ''), { revision })
  const isIdle = callButtonState({ conversationId, meId, ongoing, session, agentStatus }) === 'idle'
  if (!enabled || !targets || !agent || !isIdle) return undefined
  return (choice: SceneChoice): void => {
    rememberSceneChoice(agent.agentId, choice)
    useLiveCall.getState().begin({ conversationId, ...agent, config: targets.config, choice })
  }
}
