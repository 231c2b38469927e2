// The undelivered messages of this person, kept on the device until the server has them or they are dismissed.
import type { Attachment } from '../api/chat/uploads'
import { cutText } from '../format/excerpts'
import { fieldsOf, isString, parseJsonRecord, readList, stringOrNull } from '../rules/values'
import { personalStorage } from '../session/personal-storage'
import { getActiveCompanyId, getUserId } from '../session/session'
import type { MessagesData } from '../stores/messages-state'
import { messageAttachments, parseStoredAttachments, sendableAttachment } from './attachments'
import { clockTime, type Message, OPTIMISTIC_SEQUENCE } from './message'
import { NO_MESSAGES, undeliveredOf } from './message-list'

export const OUTBOX_STORAGE_KEY = 'kovra.outbox'
const QUOTED_CHARS = 240

export interface Outgoing {
  clientId: string
  conversationId: string
  body: string
  attachments: Attachment[]
  quotedMessageId?: string
  quoted?: Message['quoted']
  createdAt?: string
}

interface Entry extends Outgoing {
  companyId: string | null
  failed: boolean
}

const storage = personalStorage(OUTBOX_STORAGE_KEY)

export function quoteOf({ id, authorId, kind, body, sequence = 0 }: Message): Message['quoted'] {
  return { id, authorId, kind, body: cutText(body, QUOTED_CHARS), sequence }
}

/** What stands for a message until the server's own takes its place. */
export function optimisticCopy(outgoing: Outgoing, authorId: string): Message {
  const { clientId, conversationId, body, quotedMessageId, quoted, createdAt } = outgoing
  const files = outgoing.attachments.map(sendableAttachment)
  return {
    id: clientId,
    clientId,
    conversationId,
    authorId,
    kind: 'text',
    body,
    at: clockTime(createdAt),
    createdAt,
    attachment: files[0],
    attachments: files.length > 1 ? files : undefined,
    quotedMessageId,
    quoted,
    sequence: OPTIMISTIC_SEQUENCE,
  }
}

function readQuote(value: unknown): Message['quoted'] {
  const { id, authorId, kind, body } = fieldsOf(value)
  if (!isString(id) || !isString(authorId) || !isString(body)) return undefined
  return { id, authorId, body, kind: kind === 'tool' ? kind : 'text', sequence: 0 }
}

function readEntry(value: unknown): Entry | null {
  const { clientId, conversationId, body, ...rest } = fieldsOf(value)
  if (!isString(clientId) || !isString(conversationId) || !isString(body)) return null
  return {
    clientId,
    conversationId,
    body,
    companyId: stringOrNull(rest.companyId),
    attachments: parseStoredAttachments(rest.attachments),
    quotedMessageId: stringOrNull(rest.quotedMessageId) ?? undefined,
    quoted: readQuote(rest.quoted),
    createdAt: stringOrNull(rest.createdAt) ?? undefined,
    failed: rest.failed === true,
  }
}

function entryOf(copy: Message): Entry {
  const { id: clientId, conversationId, body, quotedMessageId, quoted, createdAt, failed = false } = copy
  const attachments = messageAttachments(copy)
  const companyId = getActiveCompanyId()
  return { companyId, clientId, conversationId, body, attachments, quotedMessageId, quoted, createdAt, failed }
}

const readEntries = () => readList(parseJsonRecord(storage.read(getUserId()))?.messages, readEntry)

/** The active company's copies, oldest first. Whether one that was on its way arrived is not known. */
export function readOutbox(authorId: string): Message[] {
  return readEntries()
    .filter((entry) => entry.companyId === getActiveCompanyId())
    .map((entry) => ({ ...optimisticCopy(entry, authorId), failed: entry.failed, unconfirmed: !entry.failed }))
}

/** Touches these messages only: other windows and other companies keep theirs in the same place. */
function updateOutbox(changed: Message[], gone: Message[]): void {
  const entries = new Map(readEntries().map((entry) => [entry.clientId, entry]))
  for (const copy of gone) entries.delete(copy.id)
  for (const copy of changed) entries.set(copy.id, entryOf(copy))
  storage.write(getUserId(), entries.size ? JSON.stringify({ messages: [...entries.values()] }) : null)
}

/** A list that goes as a whole, with its company, leaves its copies on the device. */
export function mirrorToOutbox({ byConvo }: MessagesData, previous: MessagesData): void {
  if (byConvo === previous.byConvo) return
  for (const [conversationId, list] of Object.entries(byConvo)) {
    const listBefore = previous.byConvo[conversationId] ?? NO_MESSAGES
    if (list === listBefore) continue
    const [now, before] = [undeliveredOf(list), undeliveredOf(listBefore)]
    const changed = now.filter((copy) => !before.includes(copy))
    const gone = before.filter(({ id }) => !now.some((copy) => copy.id === id))
    if (changed.length || gone.length) updateOutbox(changed, gone)
  }
}
