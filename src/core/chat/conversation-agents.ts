import { useMemo } from 'react'
import { useShallow } from 'zustand/react/shallow'
import { useConversations } from '../stores/conversations'
import { useParticipants } from '../stores/participants'

/** A digital employee that has a work computer. */
export interface ComputerAgent {
  id: string
  name: string
  computerId: string
}

export function useConversationAgents(conversationId: string | null) {
  const [kind, members] = useConversations(
    useShallow(({ list }) => {
      const row = list.find(({ id }) => id === conversationId)
      return [row && (row.kind === 'group' ? 'group' : 'direct'), row?.members] as const
    }),
  )
  const employees = useParticipants(
    useShallow(({ byId }) => (members ?? []).flatMap((id) => (byId[id]?.kind === 'agent' ? byId[id] : []))),
  )
  const agents = useMemo<ComputerAgent[]>(
    () => employees.flatMap(({ id, name, computerId }) => (computerId ? { id, name, computerId } : [])),
    [employees],
  )
  return { kind, agents }
}
