import { cutText } from '../format/excerpts'
import { translate as t, translateBase } from '../i18n'
import { urlHost } from '../rules/addresses'
import { reviewNoticeSummary, walletNoticePreview } from '../rules/chat/notices'
import { liveCallPreviewText } from '../rules/live/live-call'
import {
  lookUp,
  nonEmptyText,
  parseJsonRecord,
  stringOrEmpty,
  trimmedOrNull,
  type UnknownRecord,
} from '../rules/values'
import { getUserId } from '../session/session'
import { useParticipants } from '../stores/participants'
import { mentionIdsToNames } from '../text/mentions'
import { messageAttachments } from './attachments'
import type { MessageSource } from './message'

type NameOf = (participantId: string) => string | undefined

function noticePreview(body: UnknownRecord, createdAt?: string): string | null {
  if (body.noticeKind === 'knowledge_consent') return trimmedOrNull(body.text)
  if (body.noticeKind === 'knowledge_review') return reviewNoticeSummary(body.text)
  return walletNoticePreview(body, createdAt, t)
}

function membershipPreview(body: UnknownRecord, nameOf: NameOf): string | null {
  const [subject, actor] = [body.participantId, body.actorId].map(nonEmptyText).map((id) => id && (nameOf(id) ?? id))
  if (!body.kind || !subject) return null
  switch (body.kind) {
    case 'joined':
      return actor && actor !== subject
        ? t('systemRow.previewAdded', { actor, subject })
        : t('systemRow.previewJoined', { subject })
    case 'left':
      return t('systemRow.previewLeft', { subject })
    case 'kicked':
      return actor ? t('systemRow.previewRemovedBy', { actor, subject }) : t('systemRow.previewRemoved', { subject })
    default:
      return t('systemRow.previewOther', { subject })
  }
}

export function systemRowPreview(bodyText: string, nameOf: NameOf, createdAt?: string): string | null {
  const body = parseJsonRecord(bodyText) ?? {}
  switch (body.kind) {
    case 'calendar_event':
      return t('calendarNotice.preview', { title: trimmedOrNull(body.title) ?? t('calendarNotice.untitled') })
    case 'web_login':
      return t('webLogin.previewCard', { host: urlHost(stringOrEmpty(body.origin)) })
    case 'web_login_done':
      return t('webLogin.previewDone', { host: urlHost(stringOrEmpty(body.origin)) })
    case 'live_call':
      return liveCallPreviewText(bodyText, t)
    case 'notice':
      return noticePreview(body, createdAt) ?? membershipPreview(body, nameOf)
    default:
      return membershipPreview(body, nameOf)
  }
}

const withText = (lead: string, text: string, length: number) => (text ? `${lead} — ${cutText(text, length)}` : lead)

function contentPreview(message: MessageSource, text: string): string {
  const [file, ...moreFiles] = messageAttachments(message)
  if (message.kind === 'tool' && message.tool) {
    return t('chat.preview.usedTool', { name: message.tool.name || t('chat.preview.tool') })
  }
  if (!file) return cutText(text, 100)
  const name = file.name || t(file.kind === 'img' ? 'chat.preview.image' : 'chat.preview.file')
  const more = moreFiles.length ? ` +${moreFiles.length}` : ''
  return withText(`${file.kind === 'img' ? '📷' : '📎'} ${name}${more}`, text, 80)
}

/** One line for any message, in the language and with the names of this moment. */
export function conversationPreview(message?: MessageSource | null): string {
  if (!message) return ''
  const { byId } = useParticipants.getState()
  const nameOf: NameOf = (id) => (id === getUserId() ? t('chat.preview.you') : lookUp(byId, id)?.name)
  if (message.kind === 'system')
    return systemRowPreview(message.body, nameOf, message.createdAt) ?? t('chat.preview.system')

  const text = mentionIdsToNames(stringOrEmpty(message.body).trim(), byId)
  if (message.kind === 'email' && message.email) {
    const { direction, subject } = message.email
    return withText(`${direction === 'in' ? '↓' : '↑'} ${subject || translateBase('email.noSubject')}`, text, 60)
  }
  const author = nameOf(message.authorId)
  const content = contentPreview(message, text)
  return author && content ? t('chat.preview.said', { author, content }) : content
}
