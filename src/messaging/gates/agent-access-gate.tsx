import type { ReactNode } from 'react'
import { extendedApi } from '@/core/api'
import { useResource } from '@/core/resource'
import { getActiveCompanyId } from '@/core/session/session'
import { findConversation, useConversations } from '@/core/stores/conversations'
import { selectStoredMessages, useMessages } from '@/core/stores/messages'
import { useParticipants } from '@/core/stores/participants'
import { useUsableAgents } from '@/core/stores/usable-agents'
import { AgentAccessNotice } from './agent-access-notice'

function useDirectEmployeeId(conversationId: string): string | null {
  const members = useConversations(() => {
    const row = findConversation(conversationId)
    return row?.kind === 'direct' ? row.members : null
  })
  return useParticipants(({ byId }) => members?.find((id) => byId[id]?.kind === 'agent') ?? null)
}

async function loadAccess(agentId: string) {
  const access = await extendedApi.agentAccess(agentId)
  const companyId = getActiveCompanyId()
  // A grant may have come since the pickers last asked.
  if (access.usable && companyId) void useUsableAgents.getState().load(companyId)
  return access
}

/** Stands in the composer's place in a direct chat with a digital employee that the person may not use. */
export function AgentAccessGate({ conversationId, children }: { conversationId: string; children: ReactNode }) {
  const agentId = useDirectEmployeeId(conversationId)
  // The answer to a request for access arrives as a message in this chat.
  const revision = useMessages((messages) =>
    agentId ? selectStoredMessages(messages, conversationId).at(-1)?.id : undefined,
  )
  const { data: access, error, reload } = useResource(agentId, () => loadAccess(agentId ?? ''), { revision })
  if (error || !access?.enforced || access.usable) return children
  return <AgentAccessNotice key={agentId} access={access} onChanged={reload} />
}
