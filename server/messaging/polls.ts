import type { Poll, PollInput, PollTally } from '@/core/api/chat/messages'
import { MAX_POLL_OPTIONS, MIN_POLL_OPTIONS } from '@/core/rules/chat/polls'
import type { App } from '../app'
import { requireUsable } from '../company/access'
import { requireWorking } from '../company/participants'
import type { Body } from '../http/body'
import { createOnce } from '../http/once'
import { found, invalid, refused } from '../http/refusal'
import { type Call, inCompany } from '../http/route'
import { fromNow, hasPassed, MINUTE, now } from '../time'
import { myConversation, myMessage, writable } from './access'
import { postMessage } from './post'
import type { MessageRecord } from './records'
import { partnerIn } from './views'

type PollFields = Omit<PollInput, 'conversationId'>

export const tallyOf = (optionId: string, voterIds: string[]): PollTally => ({
  optionId,
  count: voterIds.length,
  voterIds,
})

export function pollDraft({ question, mode, options: texts, expiresInMinutes }: PollFields) {
  const options = texts.map((text, index) => ({ id: `o${index + 1}`, text }))
  const expiresAt = expiresInMinutes ? fromNow(expiresInMinutes * MINUTE) : null
  const poll: Poll = { question, mode, options, expiresAt, closedAt: null, closedReason: null }
  return { kind: 'poll' as const, poll, pollTallies: options.map(({ id }) => tallyOf(id, [])) }
}

function readPoll(body: Body): PollFields {
  const options = body.texts('options', 120)
  if (options.length < MIN_POLL_OPTIONS || options.length > MAX_POLL_OPTIONS) {
    throw invalid(`A poll has ${MIN_POLL_OPTIONS} to ${MAX_POLL_OPTIONS} options`)
  }
  return {
    question: body.text('question', 280),
    mode: body.oneOf('mode', ['single', 'multi']),
    options,
    expiresInMinutes: body.oneOf('expiresInMinutes', [60, 360, 1440, 4320, null]),
  }
}

function change({ db, hub }: App, message: MessageRecord, poll: Poll, tallies = message.pollTallies ?? []): void {
  const conversation = db.conversations.get(message.conversationId)
  db.messages.update(message, { poll, pollTallies: tallies })
  if (conversation)
    hub.emit(conversation, {
      type: 'poll.updated',
      conversationId: conversation.id,
      messageId: message.id,
      poll,
      tallies,
    })
}

function openPoll(call: Call): { message: MessageRecord; poll: Poll } {
  const { message, conversation } = myMessage(call)
  const poll = found(message.poll, 'Poll')
  writable(call, conversation)
  if (poll.closedAt || (poll.expiresAt && hasPassed(poll.expiresAt))) throw refused('poll_closed')
  return { message, poll }
}

export function closeExpiredPolls(app: App): void {
  for (const message of [...app.db.messages.by('poll', 'timed')]) {
    const { poll } = message
    if (poll?.expiresAt && !poll.closedAt && hasPassed(poll.expiresAt)) {
      change(app, message, { ...poll, closedAt: poll.expiresAt, closedReason: 'expired' })
    }
  }
}

export const pollRoutes = [
  inCompany('POST /polls', (call) => {
    const conversation = writable(call, myConversation(call, call.body.text('conversationId')))
    const employee = conversation.kind === 'direct' && call.db.employees.get(partnerIn(conversation, call.user.id))
    if (employee) requireUsable(call, requireWorking(employee).id)
    createOnce(call, 'Poll', call.db.messages, () =>
      postMessage(call, conversation, { authorId: call.user.id, ...pollDraft(readPoll(call.body)) }),
    )
  }),

  inCompany('POST /polls/:messageId/vote', (call) => {
    const { message, poll } = openPoll(call)
    const chosen = new Set(call.body.texts('optionIds'))
    if (![...chosen].every((id) => poll.options.some((option) => option.id === id))) throw invalid('Unknown option')
    if (poll.mode === 'single' && chosen.size > 1) throw invalid('Choose one option')
    const tallies = message.pollTallies?.map(({ optionId, voterIds }) => {
      const others = voterIds.filter((id) => id !== call.user.id)
      return tallyOf(optionId, chosen.has(optionId) ? [...others, call.user.id] : others)
    })
    change(call, message, poll, tallies)
  }),

  inCompany('POST /polls/:messageId/close', (call) => {
    const { message, poll } = openPoll(call)
    if (message.authorId !== call.user.id) throw refused('author_only')
    change(call, message, { ...poll, closedAt: now(), closedReason: 'closed' })
  }),
]
