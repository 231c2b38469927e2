import { api } from '../api'
import {
  type Conversation,
  compareConversations,
  normalizeConversation,
  withLastMessage,
  withUnread,
} from '../chat/conversation'
import type { MessageSource } from '../chat/message'
import { keepIfSame, withItem } from '../collections'
import { errorMessage } from '../errors'
import { parseLiveCallMessage } from '../rules/live/live-call'
import { getUserId, onContextChange, rememberContext, runIfContextUnchanged } from '../session/session'
import { createStore } from '../store'
import { isLookingAt, useApp } from './app'
import { coalesced, createLoader } from './loading'
import { heldMessages, useMessages } from './messages'

export interface Conversations {
  list: Conversation[]
  loaded: boolean
  loadError: string | null
  includeArchived: boolean
  /** Empties the store first; `reload` doesn't. Neither rejects: a failure goes to `loadError`. */
  load(): Promise<void>
  reload(): Promise<void>
  setIncludeArchived(includeArchived: boolean): Promise<void>
  /** False for a conversation that isn't listed, which reloads the list instead. */
  applyIncomingMessage(conversationId: string, message: MessageSource, options?: { read?: boolean }): boolean
  markLocallyRead(conversationId: string): void
}

const NOTHING_LISTED = { list: [], loaded: false, loadError: null, includeArchived: false }

const loader = createLoader<Conversation[]>()

function announce(change: (list: Conversation[]) => Conversation[]): void {
  loader.note(change)
  useConversations.setState((state) => ({ list: change(state.list) }))
}

/** Changes one row so that a list still on its way can't undo it. The change must be harmless when repeated. */
export function changeConversation(conversationId: string, change: (row: Conversation) => Conversation): void {
  announce((list) => withItem(list, conversationId, (row) => keepIfSame(row, change(row))))
}

export const findConversation = (conversationId: string | null) =>
  useConversations.getState().list.find((row) => row.id === conversationId)

export const useConversation = (conversationId: string | null | undefined) =>
  useConversations(({ list }) => list.find((row) => row.id === conversationId))

const lastSequenceOf = (row?: Conversation) => row?.lastMessage?.sequence ?? 0

/** A message that the row already shows, because it was sent again or the list was quicker, counts once. */
function withIncoming(row: Conversation, message: MessageSource): Conversation {
  const isKnown = message.id === row.lastMessageId || (message.sequence ?? Number.NaN) <= lastSequenceOf(row)
  if (isKnown) return row
  const counts = message.authorId !== getUserId() && !parseLiveCallMessage(message)
  return withUnread(withLastMessage(row, message), (row.unread ?? 0) + Number(counts))
}

function markReadUpTo(conversationId: string, sequence: number): void {
  changeConversation(conversationId, (row) => (lastSequenceOf(row) <= sequence ? withUnread(row, 0) : row))
}

export const reloadConversationsSoon = coalesced(() => useConversations.getState().reload())

export const useConversations = createStore<Conversations>((set, get) => ({
  ...NOTHING_LISTED,

  load() {
    set(NOTHING_LISTED)
    return loadConversationList('load')
  },
  reload: () => loadConversationList('reload'),
  setIncludeArchived(includeArchived) {
    set({ includeArchived })
    return get().reload()
  },

  applyIncomingMessage(conversationId, message, { read = false } = {}) {
    if (!findConversation(conversationId)) {
      reloadConversationsSoon()
      return false
    }
    announce((list) => {
      const changed = withItem(list, conversationId, (row) => {
        const next = withIncoming(row, message)
        return read && next.lastMessageId === message.id ? withUnread(next, 0) : next
      })
      return changed === list ? list : changed.toSorted(compareConversations)
    })
    reloadOpenConversationIfBehind(get().list)
    return true
  },

  markLocallyRead: (conversationId) => markReadUpTo(conversationId, lastSequenceOf(findConversation(conversationId))),
}))

onContextChange(() => useConversations.setState(NOTHING_LISTED))

/** A burst of messages costs two requests. A failure is left to the next list, which shows the count again. */
const sendReadMark = coalesced(async (conversationId) => {
  const row = findConversation(conversationId)
  // While this mark waited its turn, the person left and more arrived: it would cover what they never saw.
  if (row?.unread) return
  const seen = lastSequenceOf(row)
  await runIfContextUnchanged(
    () => api.markRead(conversationId),
    () => markReadUpTo(conversationId, seen),
  )
})

/** Here and on the server, so that the person's other devices agree. */
export function markConversationRead(conversationId: string): void {
  useConversations.getState().markLocallyRead(conversationId)
  sendReadMark(conversationId)
}

function loadConversationList(label: 'load' | 'reload'): Promise<void> {
  useConversations.setState({ loadError: null })
  return loader.run({
    request: () => api.getConversations(useConversations.getState().includeArchived),
    onAnswer(answer, catchUp) {
      const held = new Map(useConversations.getState().list.map((row) => [row.id, row]))
      const list = catchUp(answer.map(normalizeConversation)).map((row) => keepIfSame(held.get(row.id), row))
      useConversations.setState((state) => ({ list: keepIfSame(state.list, list), loaded: true, loadError: null }))
      reloadOpenConversationIfBehind(list)
      // What arrived during an outage in the chat that the person is looking at has no event to mark it read.
      for (const row of list) if (row.unread && isLookingAt(row.id)) markConversationRead(row.id)
    },
    onFailure(error) {
      console.warn(`[conversations] ${label} failed`, error)
      useConversations.setState({ loadError: errorMessage(error) })
    },
  })
}

function reloadOpenConversationIfBehind(rows: Conversation[]): void {
  const { loading, loaded, byConvo, reloadSoon } = useMessages.getState()
  const open = rows.find((row) => row.id === useApp.getState().selectedConversationId)
  if (!open?.lastMessageId || loading.has(open.id) || !(byConvo[open.id] || loaded.has(open.id))) return
  if (!heldMessages(open.id).findLast(({ id }) => id === open.lastMessageId)) reloadSoon(open.id)
}

export async function openConversationAfterReload(conversationId: string): Promise<void> {
  const isSameContext = rememberContext()
  await useConversations.getState().reload()
  if (!isSameContext() || useConversations.getState().loadError || !findConversation(conversationId)) return
  useApp.getState().selectConversation(conversationId)
  useApp.getState().setView('conversations')
}
