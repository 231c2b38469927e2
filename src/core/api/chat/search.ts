import type { Iso } from '../common'
import type { Person } from '../company/participants'
import { get, path } from '../request'
import type { ConversationKind } from './conversations'

export interface GroupHit {
  id: string
  title: string
  members: string[]
  projectName?: string | null
}

export interface RoomHit extends GroupHit {
  kind: ConversationKind
}

export interface MessageHit {
  id: string
  conversationId: string
  conversationTitle: string
  authorName: string | null
  /** Markdown. */
  snippet: string
  createdAt: Iso
}

export interface SearchResults {
  participants: Person[]
  rooms: RoomHit[]
  groups: GroupHit[]
  messages: MessageHit[]
}

export const search = (query: string, signal?: AbortSignal) => get<SearchResults>(path`/search?q=${query}`, signal)
