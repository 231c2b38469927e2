import type { ReactNode } from 'react'
import { AgentAccessGate } from './agent-access-gate'
import { GroupReadOnlyBanner } from './group-read-only-banner'

/** Shows the composer, or in its place why the person can't write here. */
export function ComposerGates({ conversationId, children }: { conversationId: string; children: ReactNode }) {
  return (
    <GroupReadOnlyBanner conversationId={conversationId}>
      <AgentAccessGate conversationId={conversationId}>{children}</AgentAccessGate>
    </GroupReadOnlyBanner>
  )
}
