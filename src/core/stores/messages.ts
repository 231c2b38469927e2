import type { RealtimeEvent } from '../api/events'
import { clockTime, type Message } from '../chat/message'
import { NO_MESSAGES } from '../chat/message-list'
import { keepIfSame } from '../collections'
import { once } from '../once'
import { applyLiveCallUpdate, isLiveCallUpdatedEvent } from '../rules/live/live-call'
import { onContextChange } from '../session/session'
import { createStore } from '../store'
import { onEvent } from '../transport/events'
import { useApp } from './app'
import { announce, cancelTypingTimers, MESSAGE_EVENTS, messageEvents } from './messages-events'
import { messageLoading } from './messages-loading'
import {
  type ListChange,
  type MessagesData,
  type MessagesState,
  NOTHING_HELD,
  type StreamedText,
  selectStoredMessages,
  withList,
} from './messages-state'

export { FIRST_ITEM_INDEX_BASE, selectStoredMessages, typingKey } from './messages-state'

/** The messages of the active company. Sending is in `chat/delivery.ts`, reacting in `chat/toggle-reaction.ts`. */
export const useMessages = createStore<MessagesState>((set, get) => ({
  ...NOTHING_HELD,
  ...messageLoading(set, get),
  ...messageEvents(set, get),
}))

onContextChange(() => {
  cancelTypingTimers()
  useMessages.setState(NOTHING_HELD)
})

export const heldMessages = (conversationId: string) => selectStoredMessages(useMessages.getState(), conversationId)

export function changeMessages(conversationId: string, change: ListChange): void {
  useMessages.setState((state) => withList(state, conversationId, change))
}

// A selector must answer with the same list until something changes. Keyed weakly, these go with their sources.
const streamedMessages = new WeakMap<StreamedText, Message>()
const shownLists = new WeakMap<Message[], { streamed: Message[]; shown: Message[] }>()

function streamedMessage(id: string, text: StreamedText): Message {
  const { conversationId, authorId, body } = text
  const message = streamedMessages.get(text) ?? {
    id,
    conversationId,
    authorId,
    body,
    kind: 'text',
    at: clockTime(),
    streaming: true,
  }
  streamedMessages.set(text, message)
  return message
}

/** What a chat draws: the stored messages, then those still being written. */
export function selectConversationMessages(state: MessagesData, conversationId: string | null | undefined): Message[] {
  const stored = selectStoredMessages(state, conversationId)
  // Half a sentence must not stand for a history that isn't loaded yet.
  if (!conversationId || (stored === NO_MESSAGES && !state.loaded.has(conversationId))) return stored
  const streamed = Object.entries(state.streaming)
    .filter(([id, text]) => text.conversationId === conversationId && !stored.some((message) => message.id === id))
    .map(([id, text]) => streamedMessage(id, text))
  if (!streamed.length) return stored
  const last = shownLists.get(stored)
  const unchanged = last?.streamed.length === streamed.length && last.streamed.every((each, i) => each === streamed[i])
  const shown = unchanged ? last.shown : stored.concat(streamed)
  shownLists.set(stored, { streamed, shown })
  return shown
}

const subscribeLiveCallCards = once(() => {
  onEvent('live_call.updated', (event) => {
    if (!isLiveCallUpdatedEvent(event)) return
    announce(useMessages.setState, event.conversationId, (list) => applyLiveCallUpdate(list, event))
  })
})

/** A quotation carries its author's name along. */
function renameInQuotes({ participantId, name: authorName }: RealtimeEvent<'participants.renamed'>): void {
  const rename = (message: Message): Message =>
    message.quoted?.authorId === participantId ? { ...message, quoted: { ...message.quoted, authorName } } : message
  for (const conversationId of Object.keys(useMessages.getState().byConvo)) {
    announce(useMessages.setState, conversationId, (list) => keepIfSame(list, list.map(rename)))
  }
}

/** No event is replayed after a reconnect: the open chat catches up now, the others when they are opened. */
function catchUp(): void {
  const selectedId = useApp.getState().selectedConversationId
  const { byConvo, loaded, loading, reloadConversation } = useMessages.getState()
  cancelTypingTimers()
  useMessages.setState({
    streaming: {},
    typing: {},
    typingActivity: {},
    loaded: new Set([...loaded].filter((id) => id === selectedId)),
    outdated: new Set(Object.keys(byConvo)),
  })
  // A first load still on its way may have been answered before the outage.
  for (const id of new Set([selectedId, ...loading])) if (id) void reloadConversation(id)
}

export const followMessageEvents = once(() => {
  onEvent('hello', catchUp)
  onEvent(MESSAGE_EVENTS, useMessages.getState().applyEvent)
  onEvent('participants.renamed', renameInQuotes)
  subscribeLiveCallCards()
})
