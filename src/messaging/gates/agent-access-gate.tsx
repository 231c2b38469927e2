import { type ReactNode, useEffect, useRef, useState } from 'react'
import { extendedApi } from '@/core/api/extended'
import { lazyPiece, toastLoadFailure } from '@/core/lazy-piece'
import { useResource } from '@/core/resource'
import { getActiveCompanyId } from '@/core/session/session'
import { findConversation, useConversations } from '@/core/stores/conversations'
import { selectStoredMessages, useMessages } from '@/core/stores/messages'
import { useParticipants } from '@/core/stores/participants'
import { useUsableAgents } from '@/core/stores/usable-agents'

const ASK_INTERVAL_MS = 1000

const AgentAccessNotice = lazyPiece(async () => (await import('./agent-access-notice')).AgentAccessNotice, {
  onFailure: toastLoadFailure,
})

function useDirectEmployeeId(conversationId: string): string | null {
  const members = useConversations(() => {
    const row = findConversation(conversationId)
    return row?.kind === 'direct' ? row.members : null
  })
  return useParticipants(({ byId }) => members?.find((id) => byId[id]?.kind === 'agent') ?? null)
}

/** Follows `value` once a second at most, or a burst of messages would be a burst of requests. */
function useThrottled(value: string | undefined): string | undefined {
  const [followed, setFollowed] = useState(value)
  const dueAt = useRef(0)
  useEffect(() => {
    if (value === followed) return
    const timer = setTimeout(() => {
      dueAt.current = performance.now() + ASK_INTERVAL_MS
      setFollowed(value)
    }, dueAt.current - performance.now())
    return () => clearTimeout(timer)
  }, [value, followed])
  return followed
}

async function loadAccess(agentId: string) {
  const access = await extendedApi.agentAccess(agentId)
  const companyId = getActiveCompanyId()
  const { outOfScope, load } = useUsableAgents.getState()
  // Pickers and the call button follow a grant, and its end.
  if (companyId && access.usable === outOfScope.has(agentId)) void load(companyId)
  return access
}

/** Stands in the composer's place in a direct chat with a digital employee that the person may not use. */
export function AgentAccessGate({ conversationId, children }: { conversationId: string; children: ReactNode }) {
  const agentId = useDirectEmployeeId(conversationId)
  // The answer to a request for access arrives as a message in this chat.
  const newestId = useMessages((messages) =>
    agentId ? selectStoredMessages(messages, conversationId).at(-1)?.id : undefined,
  )
  const revision = useThrottled(newestId)
  const {
    data: access,
    error,
    reload,
  } = useResource(agentId, () => loadAccess(agentId ?? ''), {
    revision,
    refreshOn: ['participants.roster_changed'],
    minIntervalMs: ASK_INTERVAL_MS,
  })
  if (error || !access?.enforced || access.usable) return children
  return <AgentAccessNotice key={agentId} access={access} onChanged={reload} />
}
