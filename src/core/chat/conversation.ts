import type { ApiConversation } from '../api/chat/conversations'
import { keepIfSame } from '../collections'
import { formatHourMinute } from '../format/date-values'
import { startOfLocalDay, toMilliseconds } from '../format/time'
import { translate } from '../i18n'
import type { MessageSource } from './message'
import { conversationPreview } from './preview'

/** One row of the conversation list. */
export interface Conversation extends Omit<ApiConversation, 'subtitle' | 'unreadCount' | 'lastMessage' | 'updatedAt'> {
  subtitle?: string
  topic: string | null
  /** Absent rather than 0. */
  unread?: number
  /** What the preview is made of, so that it can follow a change of names or language. */
  lastMessage?: MessageSource
  lastMessageId: string | null
  lastAtIso: string
  lastAt: string
  preview: string
}

export function listTimeLabel(iso?: string | null): string {
  const time = new Date(toMilliseconds(iso))
  if (Number.isNaN(time.getTime())) return ''
  const day = startOfLocalDay(time)
  if (day === startOfLocalDay(Date.now())) return formatHourMinute(time)
  if (day === startOfLocalDay(Date.now(), -1)) return translate('chat.preview.yesterday')
  return `${time.getMonth() + 1}/${time.getDate()}`
}

export const isArchivedGroup = ({
  kind,
  archivedAt,
  projectStatus,
}: Pick<Conversation, 'kind' | 'archivedAt' | 'projectStatus'>) =>
  kind === 'group' && (Boolean(archivedAt) || projectStatus === 'archived')

export const isConversationMuted = ({ muted, mutedUntil }: Pick<Conversation, 'muted' | 'mutedUntil'>) =>
  muted && (!mutedUntil || toMilliseconds(mutedUntil) > Date.now())

/** What the badges count: muted conversations ask for no attention. */
export const unreadTotal = (list: readonly Conversation[]) =>
  list.reduce((sum, row) => sum + (isConversationMuted(row) ? 0 : (row.unread ?? 0)), 0)

export const withUnread = (row: Conversation, count: number): Conversation =>
  keepIfSame(row, { ...row, unread: count > 0 && !isArchivedGroup(row) ? count : undefined })

export const withFreshTexts = (row: Conversation): Conversation =>
  keepIfSame(row, { ...row, lastAt: listTimeLabel(row.lastAtIso), preview: conversationPreview(row.lastMessage) })

export function withLastMessage(row: Conversation, message: MessageSource): Conversation {
  const { id, conversationId, authorId, kind, body, sequence, tool, email, poll, attachment, attachments } = message
  const createdAt = message.createdAt ?? message.at ?? row.lastAtIso
  const lastMessage = {
    id,
    conversationId,
    authorId,
    kind,
    body,
    sequence,
    tool,
    email,
    poll,
    attachment,
    attachments,
    createdAt,
  }
  return withFreshTexts({ ...row, lastMessage, lastMessageId: id, lastAtIso: createdAt })
}

export function normalizeConversation({
  unreadCount,
  lastMessage,
  updatedAt,
  ...source
}: ApiConversation): Conversation {
  const row: Conversation = {
    ...source,
    subtitle: source.subtitle ?? undefined,
    topic: source.topic ?? null,
    mutedUntil: source.mutedUntil ?? null,
    archivedAt: source.archivedAt ?? null,
    ownerId: source.ownerId ?? null,
    lastMessageId: null,
    lastAtIso: updatedAt,
    lastAt: listTimeLabel(updatedAt),
    preview: '',
  }
  return withUnread(lastMessage ? withLastMessage(row, lastMessage) : row, unreadCount)
}

export function compareConversations(a: Conversation, b: Conversation): number {
  if (a.pinned !== b.pinned) return a.pinned ? -1 : 1
  const [timeA, timeB] = [a.lastAtIso ?? '', b.lastAtIso ?? '']
  return Number(timeA < timeB) - Number(timeA > timeB)
}
