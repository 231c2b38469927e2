import type { MessageReactions, Reaction } from '@/core/api/chat/messages'
import { toggled } from '@/core/rules/lists'
import { isBlank } from '@/core/text/invisible'
import { readFileKeys } from '../files/attachments'
import { Hook } from '../hooks'
import { found, invalid } from '../http/refusal'
import { type Call, inCompany } from '../http/route'
import { pairId } from '../ids'
import { myConversation, myMessage, writable } from './access'
import { announceMessage, MAX_BODY_LENGTH, type MessageDraft, postMessage } from './post'
import type { ConversationRecord, MessageRecord } from './records'
import { messagesOf, toApiMessage } from './views'

const MAX_PAGE = 500

/** A person has sent a message, for the first time. */
export const onMessageSent = new Hook<(call: Call, conversation: ConversationRecord, message: MessageRecord) => void>()

function page(call: Call): readonly MessageRecord[] {
  const messages = messagesOf(call, myConversation(call))
  const before = Number(call.query('before') || Infinity)
  const limit = Math.min(MAX_PAGE, Number(call.query('limit') || 80))
  if (!(limit >= 1) || Number.isNaN(before)) throw invalid('before and limit must be numbers')
  const end = messages.findLastIndex((message) => message.sequence < before) + 1
  return messages.slice(Math.max(0, end - Math.floor(limit)), end)
}

function readDraft(call: Call, conversation: ConversationRecord): MessageDraft {
  const { body, db } = call
  const text = body.rawText('body', MAX_BODY_LENGTH)
  const single = body.object('attachment')
  const fileKeys = readFileKeys(call, [...(single ? [single] : []), ...body.objects('attachments')])
  const quotedMessageId = body.optionalText('quotedMessageId') ?? undefined
  if (isBlank(text) && fileKeys.length === 0) throw invalid('A message needs a text or an attachment')
  if (quotedMessageId && db.messages.get(quotedMessageId)?.conversationId !== conversation.id) {
    throw invalid('The quoted message is not in this conversation')
  }
  return { authorId: call.user.id, body: text, fileKeys, quotedMessageId }
}

function send(call: Call): MessageRecord {
  const conversation = myConversation(call)
  const clientId = call.body.rawText('clientId', 200) || undefined
  // Before any refusal: a retry of what was stored has succeeded, even if the group was archived since.
  const [stored] = clientId ? call.db.messages.by('sent', pairId(conversation.id, call.user.id, clientId)) : []
  if (stored) {
    // Only to the sender's own windows, which may have missed it: the others would be told of an old message.
    announceMessage(call, { ...conversation, members: [call.user.id] }, stored)
    return stored
  }
  const message = postMessage(call, writable(call, conversation), { ...readDraft(call, conversation), clientId })
  onMessageSent.run(call, conversation, message)
  return message
}

function withReaction(reactions: Reaction[], emoji: string, userId: string): Reaction[] {
  const before = reactions.find((reaction) => reaction.emoji === emoji)
  const users = toggled(before?.users ?? [], userId)
  const after = { emoji, count: users.length, users }
  return (before ? reactions.map((each) => (each === before ? after : each)) : [...reactions, after]).filter(
    ({ count }) => count > 0,
  )
}

export const messageRoutes = [
  inCompany('GET /conversations/:id/messages', (call) =>
    page(call).map((message) => toApiMessage(call, message, call.user.id)),
  ),
  inCompany('POST /conversations/:id/messages', (call) => toApiMessage(call, send(call), call.user.id)),

  inCompany('GET /conversations/:id/messages/:messageId/replies', (call) => {
    const { message, conversation } = myMessage(call)
    found(conversation.id === call.param('id'), 'Message')
    return call.db.messages.by('quoted', message.id).map((reply) => toApiMessage(call, reply, call.user.id))
  }),

  inCompany('POST /conversations/:id/typing', (call) => {
    const { id, companyId, members } = myConversation(call)
    const others = { companyId, members: members.filter((member) => member !== call.user.id) }
    call.hub.emit(others, {
      type: 'typing',
      conversationId: id,
      agentId: call.user.id,
      done: call.body.flag('done', false),
    })
  }),

  inCompany('POST /messages/:messageId/reactions', (call): MessageReactions => {
    const { message, conversation } = myMessage(call)
    writable(call, conversation)
    const reactions = withReaction(message.reactions ?? [], call.body.text('emoji', 64), call.user.id)
    call.db.messages.update(message, { reactions })
    call.hub.emit(conversation, {
      type: 'message.reactions',
      conversationId: conversation.id,
      messageId: message.id,
      reactions,
    })
    return { reactions }
  }),
]
