import { useEffect } from 'react'
import { extendedApi } from '@/core/api/extended'
import { type ComputerAgent, useConversationAgents } from '@/core/chat/conversation-agents'
import { onContextChange, rememberContext } from '@/core/session/session'
import { createStore } from '@/core/store'
import { onEvent } from '@/core/transport/events'

/** The last answer about each, so that a chat which is opened again draws its card in the first frame. */
const useReachable = createStore<Record<string, boolean>>(() => ({}))
onContextChange(() => useReachable.setState({}, true))

export const placeOf = ({ id, computerId }: ComputerAgent) => `${id}:${computerId}`

/** The employees of a conversation whose computer this person may open. */
export function useReachableAgents(conversationId: string) {
  const { kind, agents } = useConversationAgents(conversationId)
  const reachable = useReachable()

  // biome-ignore lint/correctness/useExhaustiveDependencies: a change of presence makes a new list of the same places
  useEffect(() => {
    const isSameContext = rememberContext()
    const ask = async (agent: ComputerAgent) => [
      placeOf(agent),
      await extendedApi.desktop(agent.computerId, false, agent.id).then(
        () => true,
        () => false,
      ),
    ]
    const askAll = async () => {
      const answers = await Promise.all(agents.map(ask))
      if (isSameContext()) useReachable.setState(Object.fromEntries(answers))
    }
    void askAll()
    return onEvent('hello', askAll)
  }, [conversationId, agents.map(placeOf).join()])

  return { kind, agents: agents.filter((agent) => reachable[placeOf(agent)]) }
}
