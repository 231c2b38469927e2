import type { Iso } from './common'
import type { ApiMessage } from './messages'

export type ConversationKind = 'direct' | 'group' | 'whisper' | 'email'

export interface ApiConversation {
  id: string
  kind: ConversationKind
  title: string
  subtitle?: string | null
  topic?: string | null
  members: string[]
  ownerId?: string | null
  pinned: boolean
  muted: boolean
  mutedUntil?: Iso | null
  unreadCount: number
  lastMessage?: ApiMessage | null
  updatedAt: Iso
  tag?: 'human' | 'fresh-pulled'
  pulledBy?: { agentId: string }
  projectId?: string | null
  projectName?: string | null
  projectColor?: string | null
  projectStatus?: 'active' | 'archived'
  archivedAt?: Iso | null
}

export type ConversationPatch = Partial<Pick<ApiConversation, 'title' | 'topic' | 'archivedAt' | 'projectStatus'>>

export type ConversationRef = Pick<ApiConversation, 'id' | 'kind' | 'title'>

export interface GroupInput {
  title: string
  members: string[]
  projectId: string | null
}
