import { useParticipants } from '@/core/stores/participants'
import { Avatar } from '@/ui/avatars/avatar'
import { cssVars } from '@/ui/css-vars'
import type { CallParties } from '../call/store'

export function CallAgentAvatar({ agent, size }: { agent: Omit<CallParties, 'conversationId'>; size: number }) {
  const participant = useParticipants(({ byId }) => byId[agent.agentId])
  if (participant) return <Avatar p={participant} size={size} showStatus={false} />
  return (
    <span className="kv-avatar" style={cssVars({ s: `${size}px`, c: 'var(--kv-solid)' })} aria-hidden>
      {[...agent.agentName][0]}
    </span>
  )
}
