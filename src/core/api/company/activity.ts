import type { ConversationRef } from '../chat/conversations'
import type { Iso, Titled } from '../common'
import type { Person } from './participants'

export type ActivityKind = 'agent_message' | 'human_message' | 'document_created' | 'document_updated' | 'card_comment'

/** One line of what happened lately, on the dashboard and on a project's page. */
export interface ActivityItem {
  id: string
  kind: ActivityKind
  at: Iso
  actor?: Person
  conversation?: ConversationRef
  messageId?: string
  document?: Titled
  card?: Titled & { boardId: string }
  excerpt?: string
}

export interface AiContribution {
  activeHours: number
  completedRuns: number
}
