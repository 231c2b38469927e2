import type { RealtimeEvent } from '../api/events'
import { logDelivery } from '../chat/delivery-log'
import { isUndelivered, type Message, normalizeMessage, storedSequenceOf } from '../chat/message'
import { admitMessage, findHeld, liesAhead, oldestSequence } from '../chat/message-list'
import { mergeReactions, normalizeReactions } from '../chat/reactions'
import { keepIfSame, withEntry, withItem } from '../collections'
import { withoutSurplus } from './messages-memory'
import {
  type ListChange,
  type MessagesState,
  pageReplay,
  type SetMessages,
  selectStoredMessages,
  typingKey,
  withList,
} from './messages-state'

const TYPING_EXPIRY_MS = 45_000

export const MESSAGE_EVENTS = ['message.new', 'message.delta', 'typing', 'message.reactions', 'poll.updated'] as const

const typingTimers = new Map<string, ReturnType<typeof setTimeout>>()

export function cancelTypingTimers(): void {
  for (const timer of typingTimers.values()) clearTimeout(timer)
  typingTimers.clear()
}

function withoutTypist(state: MessagesState, conversationId: string, participantId: string): MessagesState {
  if (!state.typing[conversationId]?.includes(participantId)) return state
  const key = typingKey(conversationId, participantId)
  const others = state.typing[conversationId].filter((id) => id !== participantId)
  clearTimeout(typingTimers.get(key))
  typingTimers.delete(key)
  return {
    ...state,
    typing: withEntry(state.typing, conversationId, others.length ? others : undefined),
    typingActivity: withEntry(state.typingActivity, key, undefined),
  }
}

/** For a change that the server announced, which a page still on its way must not undo. */
export function announce(set: SetMessages, conversationId: string, change: ListChange): void {
  pageReplay.note(change, conversationId)
  set((state) => withList(state, conversationId, change))
}

/** A chat that was still empty when it was read has missed its first messages. */
const lacksItsStart = (state: MessagesState, id: string) =>
  state.hasMoreOlder[id] === false && (oldestSequence(selectStoredMessages(state, id)) ?? 1) > 1

export function messageEvents(set: SetMessages, get: () => MessagesState): Pick<MessagesState, 'admit' | 'applyEvent'> {
  function admit(message: Message, andThen = (state: MessagesState) => state) {
    const { conversationId: id } = message
    const skipsSome = liesAhead(selectStoredMessages(get(), id), message)
    // The page that closes a gap may be older than this message; one that has it knows it better.
    pageReplay.note(
      (list) => (storedSequenceOf(findHeld(list, message) ?? {}) ? list : admitMessage(list, message)),
      id,
    )
    set((state) =>
      andThen(
        withoutSurplus(
          withList(state, id, (list) => admitMessage(list, message)),
          id,
        ),
      ),
    )
    const { loaded, loading, errors, reloadSoon } = get()
    if (id in errors || (skipsSome && (loaded.has(id) || loading.has(id))) || lacksItsStart(get(), id)) reloadSoon(id)
  }

  function receive({ conversationId, message: source }: RealtimeEvent<'message.new'>) {
    const message = normalizeMessage({ ...source, conversationId })
    const held = findHeld(selectStoredMessages(get(), conversationId), message)
    if (held && isUndelivered(held)) logDelivery(held, 'sent', { via: 'ws', messageId: message.id })
    admit(message, (state) => ({
      ...withoutTypist(state, conversationId, message.authorId),
      streaming: withEntry(state.streaming, message.id, undefined),
    }))
  }

  function stream({ conversationId, messageId, authorId, delta, done, sequence }: RealtimeEvent<'message.delta'>) {
    set((state) => {
      const body = (state.streaming[messageId]?.body ?? '') + delta
      const entry = done ? undefined : { conversationId, authorId, body, sequence }
      const streaming = withEntry(state.streaming, messageId, entry)
      return { ...withoutTypist(state, conversationId, authorId), streaming }
    })
  }

  function type({ conversationId, agentId, done, activityLabel }: RealtimeEvent<'typing'>) {
    const stop = () => set((state) => withoutTypist(state, conversationId, agentId))
    if (done) return stop()
    const key = typingKey(conversationId, agentId)
    clearTimeout(typingTimers.get(key))
    typingTimers.set(key, setTimeout(stop, TYPING_EXPIRY_MS))
    set(({ typing, typingActivity }) => {
      const typists = [...(typing[conversationId] ?? []).filter((id) => id !== agentId), agentId]
      return {
        typing: withEntry(typing, conversationId, keepIfSame(typing[conversationId], typists)),
        typingActivity: withEntry(typingActivity, key, activityLabel ?? typingActivity[key]),
      }
    })
  }

  function amend(about: { conversationId: string; messageId: string }, fields: (held: Message) => Partial<Message>) {
    announce(set, about.conversationId, (list) =>
      withItem(list, about.messageId, (held) => keepIfSame(held, { ...held, ...fields(held) })),
    )
  }

  function applyEvent(event: RealtimeEvent) {
    switch (event.type) {
      case 'message.new':
        return receive(event)
      case 'message.delta':
        return stream(event)
      case 'typing':
        return type(event)
      case 'message.reactions':
        return amend(event, (held) => ({
          reactions: mergeReactions(held.reactions, normalizeReactions(event.reactions)),
        }))
      case 'poll.updated':
        return amend(event, () => ({ poll: event.poll, pollTallies: event.tallies }))
    }
  }

  return { admit, applyEvent }
}
