// Which events are worth a toast, what it says, and how it joins the stack.
import type { RealtimeEvent } from '@/core/api/events'
import { type Conversation, isConversationMuted } from '@/core/chat/conversation'
import { messageGist } from '@/core/chat/preview'
import { withReferenceNames } from '@/core/chat/reference-names'
import { isAttentive } from '@/core/device/attention'
import type { DesktopToast } from '@/core/device/bridge'
import { translate as t } from '@/core/i18n'
import { initialOf } from '@/core/rules/account/display-name'
import { getUserId } from '@/core/session/session'
import { findConversation } from '@/core/stores/conversations'
import { useParticipants } from '@/core/stores/participants'

const MAX_TOASTS = 5

export interface InAppToast {
  id: string
  kind: 'message' | 'doc.mention' | 'calendar.reminder'
  /** The conversation, document or calendar event. Each has one card at most. */
  subjectId: string
  authorId: string
  conversationTitle: string
  body: string
  /** When the last of its events arrived. */
  at: number
  count: number
}

/** The list may or may not have heard of the message yet, whichever listener came first. */
const unreadWith = ({ unread = 0, lastMessageId }: Conversation, messageId: string) =>
  lastMessageId === messageId ? unread : unread + 1

export function messageNotice({ conversationId, message }: RealtimeEvent<'message.new'>): DesktopToast | null {
  const { id: messageId, authorId, kind } = message
  if (authorId === getUserId() || kind === 'system' || kind === 'tool' || isAttentive()) return null
  const conversation = findConversation(conversationId)
  if (!conversation || isConversationMuted(conversation)) return null

  const { byId } = useParticipants.getState()
  const author = byId[authorId]
  const authorName = author?.name ?? authorId
  const at = Date.now()
  return {
    id: `toast-${messageId}-${at}`,
    messageId,
    conversationId,
    conversationTitle: conversation.title,
    authorId,
    authorName,
    authorAvatarUrl: author?.avatarUrl ?? null,
    authorInitial: author?.initial || initialOf(authorName),
    authorAvatarBg: author?.avatarBg,
    body: withReferenceNames(messageGist(message)) || t('toast.emptyBody'),
    at,
    unreadCount: unreadWith(conversation, messageId),
  }
}

export function messageToast({ id, conversationId, conversationTitle, authorId, body, at }: DesktopToast): InAppToast {
  return { id, kind: 'message', subjectId: conversationId, conversationTitle, authorId, body, at, count: 1 }
}

export function mentionToast(event: RealtimeEvent<'doc.mention'>): InAppToast | null {
  const { documentId, documentTitle, mentionerId, mentionerName, mentionedIds } = event
  const me = getUserId()
  if (!me || mentionerId === me || !mentionedIds.includes(me)) return null
  const at = Date.now()
  return {
    id: `toast-mention-${documentId}-${at}`,
    kind: 'doc.mention',
    subjectId: documentId,
    conversationTitle: documentTitle,
    authorId: mentionerId,
    body: t('toast.docMention', { who: mentionerName, title: documentTitle }),
    at,
    count: 1,
  }
}

function leadText(minutes: number): string {
  if (minutes <= 1) return t('toast.comingUpNow')
  if (minutes < 60) return t('toast.comingUpMinutes', { n: minutes })
  return t('toast.comingUpHours', { n: Math.round(minutes / 60) })
}

export function reminderToast(event: RealtimeEvent<'calendar.reminder'>): InAppToast | null {
  const { eventId, title, leadMinutes, recipientUserIds } = event
  const me = getUserId()
  if (!me || !recipientUserIds.includes(me)) return null
  const at = Date.now()
  return {
    id: `toast-reminder-${eventId}-${at}`,
    kind: 'calendar.reminder',
    subjectId: eventId,
    conversationTitle: title,
    authorId: '',
    body: leadText(leadMinutes),
    at,
    count: 1,
  }
}

/** A new subject gets a card in front; a known one keeps its place and counts. A reminder also keeps its words. */
export function withToast(stack: InAppToast[], toast: InAppToast): InAppToast[] {
  const known = stack.find(({ kind, subjectId }) => kind === toast.kind && subjectId === toast.subjectId)
  if (!known) return [toast, ...stack].slice(0, MAX_TOASTS)
  const words = toast.kind === 'calendar.reminder' ? known : toast
  return stack.map((card) => (card === known ? { ...words, id: known.id, at: toast.at, count: known.count + 1 } : card))
}
