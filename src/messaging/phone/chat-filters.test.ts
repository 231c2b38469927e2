import { expect, test } from 'vitest'
import type { Conversation } from '@/core/chat/conversation'
import type { Participant } from '@/core/chat/participant'
import { arrangeChats, type MobileChatFilter } from './chat-filters'

const row = (id: string, hour: number, more: Partial<Conversation>) =>
  ({
    id,
    title: id,
    kind: 'group',
    members: [],
    preview: '',
    lastAtIso: `2026-01-01T0${hour}:00`,
    ...more,
  }) as Conversation

const LIST = [
  row('pinned', 1, { pinned: true, preview: 'The KILN is hot' }),
  row('employee', 5, { kind: 'direct', members: ['yan'] }),
  row('colleague', 4, { kind: 'direct', tag: 'human', members: ['stranger'] }),
  row('lunch', 4, { tag: 'human' }),
  row('private', 2, { kind: 'whisper', tag: 'human' }),
  row('shelved', 9, { pinned: true, projectStatus: 'archived' }),
]
const byId = { yan: { id: 'yan', name: 'Inkstone' } as Participant }

test.each<[MobileChatFilter, string, string]>([
  ['All', '', 'pinned | employee colleague lunch private pinned | shelved'],
  ['Agents', '', ' | employee | '],
  ['Humans', '', ' | colleague lunch | '],
  ['All', ' kiln ', 'pinned | pinned | '],
  ['All', 'INKS', ' | employee | '],
  ['All', 'yan', ' | employee | '],
  ['All', 'shelv', ' |  | shelved'],
  ['All', 'stranger', ' |  | '],
  ['Humans', 'inks', ' |  | '],
])('%s with "%s" shows, as strip, rows and archive: %s', (filter, search, expected) => {
  const sections = Object.values(arrangeChats(LIST, filter, search, byId))
  expect(sections.map((rows) => rows.map(({ id }) => id).join(' ')).join(' | ')).toBe(expected)
})
