import type { App } from '../app'
import { newId } from '../ids'
import type { Tables } from '../store/tables'
import { now } from '../time'
import { audienceOf } from './access'
import { pushMessage } from './push'
import type { ConversationRecord, MessageRecord } from './records'
import { lastSequence, toApiMessage } from './views'

export const MAX_BODY_LENGTH = 100_000

export type MessageDraft = Pick<MessageRecord, 'authorId'> & Partial<Omit<MessageRecord, 'sequence'>>

/** Stores a message as the next of its conversation, and tells nobody. */
export function appendMessage(app: App, conversation: ConversationRecord, draft: MessageDraft): MessageRecord {
  return app.db.messages.put({
    kind: 'text',
    body: '',
    createdAt: now(),
    ...draft,
    id: draft.id ?? newId('m-'),
    companyId: conversation.companyId,
    conversationId: conversation.id,
    sequence: lastSequence(app, conversation) + 1,
  })
}

/** A message whose first line was lost comes back with a later one, at the end; the next would repeat a number. */
export function reorderMessages({ conversations, messages }: Tables): void {
  for (const { id } of conversations.all()) {
    const stored = messages.by('conversation', id)
    const sorted = stored.toSorted((a, b) => a.sequence - b.sequence)
    if (sorted.every((message, index) => message === stored[index])) continue
    messages.remove(stored)
    for (const message of sorted) messages.put(message)
  }
}

export function announceMessage(app: App, conversation: ConversationRecord, record: MessageRecord): void {
  app.hub.emitEach(audienceOf(app, conversation), (userId) => ({
    type: 'message.new',
    conversationId: conversation.id,
    message: toApiMessage(app, record, userId),
  }))
}

/** Those who are `told` in another way get no push. */
export function postMessage(
  app: App,
  conversation: ConversationRecord,
  draft: MessageDraft,
  told?: readonly string[],
): MessageRecord {
  const message = appendMessage(app, conversation, draft)
  announceMessage(app, conversation, message)
  pushMessage(app, conversation, message, told)
  return message
}

export const systemRow = (authorId: string, row: { kind: string; [field: string]: unknown }): MessageDraft => ({
  authorId,
  kind: 'system',
  body: JSON.stringify(row),
})

export function createConversation(
  { db }: App,
  fields: Pick<ConversationRecord, 'companyId' | 'kind' | 'members'> & Partial<ConversationRecord>,
): ConversationRecord {
  const blank = { title: '', topic: null, ownerId: null, projectId: null, archived: null }
  return db.conversations.put({ id: newId('c-'), createdAt: now(), ...blank, ...fields })
}

export function findDirectChat(
  { db }: App,
  companyId: string,
  one: string,
  other: string,
): ConversationRecord | undefined {
  const size = new Set([one, other]).size
  return db.conversations
    .by('company', companyId)
    .find(
      ({ kind, members }) =>
        kind === 'direct' && members.length === size && members.includes(one) && members.includes(other),
    )
}

export function openConversation(app: App, fields: Parameters<typeof createConversation>[1]): ConversationRecord {
  const conversation = createConversation(app, fields)
  app.hub.emit(conversation, { type: 'group.pulled', conversationId: conversation.id })
  return conversation
}

export const directChat = (app: App, companyId: string, one: string, other: string) =>
  findDirectChat(app, companyId, one, other) ??
  openConversation(app, { companyId, kind: 'direct', members: [...new Set([one, other])] })
