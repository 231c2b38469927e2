import { type Conversation, isArchivedGroup } from '@/core/chat/conversation'
import type { Conversations } from '@/core/stores/conversations'

/** A row's key is its conversation's id alone, so that it keeps the focus when it moves to another section. */
export type ConversationListItem =
  | { kind: 'loading' | 'label:pinned' | 'divider'; key: string }
  | { kind: 'load-error'; key: string; error: string }
  | { kind: 'archived-toggle'; key: string; count: number }
  | { kind: 'row'; key: string; conversation: Conversation }

const plain = (kind: 'loading' | 'label:pinned' | 'divider'): ConversationListItem => ({ kind, key: kind })

const rowsOf = (conversations: Conversation[]) =>
  conversations.map((conversation): ConversationListItem => ({ kind: 'row', key: conversation.id, conversation }))

/** Never sorts: the store keeps the order. */
export function buildListItems(
  conversations: Conversation[],
  { loaded, loadError, includeArchived }: Pick<Conversations, 'loaded' | 'loadError' | 'includeArchived'>,
): ConversationListItem[] {
  const archived = conversations.filter(isArchivedGroup)
  const current = conversations.filter((row) => !isArchivedGroup(row))
  const pinned = current.filter((row) => row.pinned)
  const others = current.filter((row) => !row.pinned)

  const items: ConversationListItem[] = []
  if (!loaded) items.push(loadError ? { kind: 'load-error', key: 'load-error', error: loadError } : plain('loading'))
  if (pinned.length > 0) items.push(plain('label:pinned'), ...rowsOf(pinned))
  if (pinned.length > 0 && others.length > 0) items.push(plain('divider'))
  items.push(...rowsOf(others))
  if (loaded) items.push({ kind: 'archived-toggle', key: 'archived-toggle', count: archived.length })
  if (loaded && includeArchived) items.push(...rowsOf(archived))
  return items
}
