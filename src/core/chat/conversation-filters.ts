import type { BaseKey } from '../i18n'
import { type Conversation, isConversationMuted } from './conversation'
import type { ParticipantsById } from './participant'

export const CONVERSATION_FILTERS = ['All', 'Unread', 'Agents', 'Humans', 'Groups', 'Email', 'Whispers'] as const

type NamedFilter = (typeof CONVERSATION_FILTERS)[number]
export type ConversationFilter = NamedFilter | `project:${string}`

export const CONVERSATION_FILTER_KEYS = {
  All: 'convo.filterAll',
  Unread: 'convo.filterUnread',
  Agents: 'convo.filterAgents',
  Humans: 'convo.filterHumans',
  Groups: 'convo.filterGroups',
  Email: 'convo.filterEmail',
  Whispers: 'convo.filterWhispers',
} as const satisfies Record<NamedFilter, BaseKey>

type Test = (row: Conversation, byId: ParticipantsById) => boolean

const isHumanOnly: Test = (row, byId) => row.tag === 'human' || row.members.every((id) => byId[id]?.kind === 'human')

const TESTS: Partial<Record<ConversationFilter, Test>> = {
  Unread: (row) => Boolean(row.unread) && !isConversationMuted(row),
  Agents: (row, byId) => row.kind === 'direct' && !isHumanOnly(row, byId),
  Humans: isHumanOnly,
  Groups: (row) => row.kind === 'group',
  Email: (row) => row.kind === 'email',
  Whispers: (row) => row.kind === 'whisper',
}

export function conversationMatchesFilter(
  row: Conversation,
  filter: ConversationFilter,
  byId: ParticipantsById,
): boolean {
  if (filter.startsWith('project:')) return row.projectId === filter.slice('project:'.length)
  return TESTS[filter]?.(row, byId) ?? true
}
