import { translate as t, translateBase } from '../i18n'
import { urlHost } from '../rules/addresses'
import { ENGINE_FAILURE_NOTICE_KIND, reviewNoticeSummary, walletNoticePreview } from '../rules/chat/notices'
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
import { gistLine } from '../text/gist'
import { mentionIdsToNames } from '../text/mentions'
import { messageAttachments } from './attachments'
import type { MessageSource } from './message'

type NameOf = (participantId: string) => string | undefined

function noticePreview(body: UnknownRecord, createdAt?: string, author?: string): string | null {
  if (body.noticeKind === 'knowledge_review') return reviewNoticeSummary(body.text)
  if (body.noticeKind === ENGINE_FAILURE_NOTICE_KIND)
    return t('engineFailure.title', { name: author ?? t('engineFailure.someone') })
  return walletNoticePreview(body, createdAt, t) ?? trimmedOrNull(body.text)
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

export function systemRowPreview(bodyText: string, nameOf: NameOf, createdAt?: string, author?: string): string | null {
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
      return noticePreview(body, createdAt, author) ?? membershipPreview(body, nameOf)
    default:
      return membershipPreview(body, nameOf)
  }
}

/** A message in one line, in the language of this moment. The author is left to whoever shows it. */
export function messageGist(message: MessageSource): string {
  const { kind, tool, email } = message
  if (kind === 'tool' && tool) return t('chat.preview.usedTool', { name: tool.name || t('chat.preview.tool') })
  const files = messageAttachments(message).map((file) => ({
    ...file,
    name: file.name || t(file.kind === 'img' ? 'chat.preview.image' : 'chat.preview.file'),
  }))
  const mail = email && { ...email, subject: email.subject || translateBase('email.noSubject') }
  const text = mentionIdsToNames(stringOrEmpty(message.body).trim(), useParticipants.getState().byId)
  return gistLine({ ...message, email: mail }, files, text)
}

/** One line for any message, in the language and with the names of this moment. */
export function conversationPreview(message?: MessageSource | null): string {
  if (!message) return ''
  const { kind, authorId, body, createdAt, email } = message
  const { byId } = useParticipants.getState()
  const nameOf: NameOf = (id) => (id === getUserId() ? t('chat.preview.you') : lookUp(byId, id)?.name)
  const author = nameOf(authorId)
  if (kind === 'system') return systemRowPreview(body, nameOf, createdAt, author) ?? t('chat.preview.system')
  const content = messageGist(message)
  return author && content && !email ? t('chat.preview.said', { author, content }) : content
}
