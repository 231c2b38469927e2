import { expect, test } from 'vitest'
import type { ApiConversation } from '@/core/api/chat/conversations'
import { normalizeConversation } from '@/core/chat/conversation'
import { useLocale } from '@/core/i18n'
import { type ActionSurface, conversationActions } from './conversation-actions'
import { buildListItems } from './list-items'

useLocale.setState({ locale: 'en' })

const row = (id: string, fields?: Partial<ApiConversation>) =>
  normalizeConversation({
    id,
    kind: 'group',
    title: id,
    members: [],
    pinned: false,
    muted: false,
    unreadCount: 0,
    updatedAt: '',
    ...fields,
  })

const [pin, plain, old] = [
  row('pin', { pinned: true }),
  row('plain'),
  row('old', { pinned: true, projectStatus: 'archived' }),
]

test.each([
  ['no label without pinned rows', [plain], {}, 'plain archived-toggle'],
  ['no divider without others', [pin, old], {}, 'label:pinned pin archived-toggle'],
  [
    'an archived group is never pinned',
    [old, pin, plain],
    { includeArchived: true },
    'label:pinned pin divider plain archived-toggle old',
  ],
  ['no fold before the first load', [], { loaded: false }, 'loading'],
  ['a failed first load', [], { loaded: false, loadError: 'down' }, 'load-error'],
  ['a failed reload keeps the rows', [plain], { loadError: 'down' }, 'plain archived-toggle'],
])('%s', (_, rows, state, keys) => {
  const items = buildListItems(rows, { loaded: true, loadError: null, includeArchived: false, ...state })
  expect(items.map(({ key }) => key).join(' ')).toBe(keys)
})

test.each([
  ['menu', { kind: 'direct', members: ['stranger'] }, 'Pin to top, Mute conversation'],
  [
    'menu',
    { muted: true, mutedUntil: '2001-01-01T00:00:00Z' },
    'Pin to top, Mute conversation, Add members…, Leave group',
  ],
  ['swipe', { unreadCount: 2, muted: true, pinned: true }, 'Read, Unmute, Unpin, Leave'],
  ['sheet', { kind: 'whisper' }, 'Open, Pin to top, Mute notifications'],
] satisfies [ActionSurface, Partial<ApiConversation>, string][])('the %s of %j', (surface, fields, labels) => {
  const actions = conversationActions(row('c', fields), surface)
  expect(actions.map(({ label }) => label).join(', ')).toBe(labels)
})
