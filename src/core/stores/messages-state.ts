import type { RealtimeEvent } from '../api/events'
import type { Message } from '../chat/message'
import { NO_MESSAGES } from '../chat/message-list'
import { withEntry } from '../collections'
import { createReplay } from './loading'

export interface StreamedText {
  conversationId: string
  authorId: string
  body: string
  sequence: number
}

export interface MessagesData {
  byConvo: Record<string, Message[]>
  /** By the id of the message that will follow. Kept apart, so that a piece of text touches no list. */
  streaming: Record<string, StreamedText>
  /** By conversation, in the order in which they began. */
  typing: Record<string, string[]>
  /** By `typingKey`. */
  typingActivity: Record<string, string>
  loaded: ReadonlySet<string>
  loading: ReadonlySet<string>
  loadingOlder: ReadonlySet<string>
  /** Held through an outage: any of their messages may have missed a reaction, a vote or a new card. */
  outdated: ReadonlySet<string>
  hasMoreOlder: Record<string, boolean>
  /** Falls by the number of messages that each older page adds. */
  firstItemIndex: Record<string, number>
  errors: Record<string, string>
}

export interface MessageLoading {
  /** Does nothing while the conversation is loaded or loading. */
  loadConversation(conversationId: string): Promise<void>
  reloadConversation(conversationId: string): Promise<void>
  /** For what every event may ask for: a burst costs two reloads. */
  reloadSoon(conversationId: string): void
  loadOlder(conversationId: string): Promise<void>
  retryLoad(conversationId: string): Promise<void>
  /** Brings a thread's replies into the conversation's list. A failure reaches the caller. */
  loadReplies(conversationId: string, rootId: string): Promise<void>
}

export interface MessagesState extends MessagesData, MessageLoading {
  applyEvent(event: RealtimeEvent): void
  /** A message that the server has, by event or by answer. */
  admit(message: Message): void
}

export type SetMessages = (change: (state: MessagesState) => Partial<MessagesState>) => void

export const FIRST_ITEM_INDEX_BASE = 1_000_000

export const NOTHING_HELD: MessagesData = {
  byConvo: {},
  streaming: {},
  typing: {},
  typingActivity: {},
  loaded: new Set(),
  loading: new Set(),
  loadingOlder: new Set(),
  outdated: new Set(),
  hasMoreOlder: {},
  firstItemIndex: {},
  errors: {},
}

export const typingKey = (conversationId: string, participantId: string) => `${conversationId}:${participantId}`

/** Without the texts that are still being written: the same list for as long as no stored message changes. */
export const selectStoredMessages = (state: MessagesData, conversationId: string | null | undefined): Message[] =>
  (conversationId && state.byConvo[conversationId]) || NO_MESSAGES

export type ListChange = (list: Message[]) => Message[]

export function withList<State extends MessagesData>(state: State, conversationId: string, change: ListChange): State {
  const held = selectStoredMessages(state, conversationId)
  const list = change(held)
  return list === held ? state : { ...state, byConvo: withEntry(state.byConvo, conversationId, list) }
}

/** By conversation: what happened to its messages while a page of them was on its way. */
export const pageReplay = createReplay<Message[]>()
