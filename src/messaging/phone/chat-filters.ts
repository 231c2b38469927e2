import { type Conversation, isArchivedGroup } from '@/core/chat/conversation'
import { knownMembers, type ParticipantsById } from '@/core/chat/participant'

export const MOBILE_CHAT_FILTERS = ['All', 'Agents', 'Humans'] as const
export type MobileChatFilter = (typeof MOBILE_CHAT_FILTERS)[number]

export const mobileChatFilterKey = (filter: MobileChatFilter) => `mclist.filter${filter}` as const

const TESTS: Record<MobileChatFilter, (row: Conversation) => boolean> = {
  All: () => true,
  Agents: ({ kind, tag }) => kind === 'direct' && tag !== 'human',
  Humans: ({ kind, tag }) => kind !== 'whisper' && tag === 'human',
}

function mentions({ title, preview, members }: Conversation, query: string, byId: ParticipantsById): boolean {
  const people = knownMembers(members, byId).flatMap(({ name, id }) => [name, id])
  return [title, preview, ...people].some((text) => text.toLowerCase().includes(query))
}

const newestFirst = (a: Conversation, b: Conversation) =>
  Number(a.lastAtIso < b.lastAtIso) - Number(a.lastAtIso > b.lastAtIso)

/** A pinned conversation stands in the strip, and also among the rows, where only its time counts. */
export function arrangeChats(list: Conversation[], filter: MobileChatFilter, search: string, byId: ParticipantsById) {
  const query = search.trim().toLowerCase()
  const kept = list.filter((row) => TESTS[filter](row) && (!query || mentions(row, query, byId)))
  const current = kept.filter((row) => !isArchivedGroup(row))
  return {
    pinned: current.filter((row) => row.pinned),
    rows: current.toSorted(newestFirst),
    archived: kept.filter(isArchivedGroup),
  }
}
