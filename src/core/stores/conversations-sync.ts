import { useEffect } from 'react'
import type { RealtimeEvent } from '../api/events'
import { isConversationMuted, withFreshTexts, withLastMessage, withUnread } from '../chat/conversation'
import { noteLastChat } from '../chat/last-chat'
import { keepIfSame } from '../collections'
import { onAttentionChange, useIsAttentive } from '../device/attention'
import { MINUTE_MS } from '../format/time'
import { useLocale } from '../i18n'
import { once } from '../once'
import { applyLiveCallUpdate } from '../rules/live/live-call'
import { onEvent } from '../transport/events'
import { drawFirst } from '../transport/http'
import { isLookingAt, useApp } from './app'
import {
  changeConversation,
  findConversation,
  markConversationRead,
  reloadConversationsSoon,
  useConversations,
} from './conversations'
import { followMessageEvents, useMessages } from './messages'
import { type Participants, useParticipants } from './participants'

const REAPPEAR_DELAY_MS = 300

let reloadScheduled = false

function applyPatch({ conversationId, patch }: RealtimeEvent<'conversation.updated'>): void {
  changeConversation(conversationId, (row) => withUnread({ ...row, ...patch }, row.unread ?? 0))
  const isRestored = patch.projectStatus === 'active' || patch.archivedAt === null
  if (!isRestored || reloadScheduled) return
  // A restored group isn't listed, or is listed without its unread count. A project restores many at once.
  reloadScheduled = true
  setTimeout(() => {
    reloadScheduled = false
    if (useConversations.getState().loaded) reloadConversationsSoon()
  }, REAPPEAR_DELAY_MS)
}

function applyMessage({ conversationId, message }: RealtimeEvent<'message.new'>): void {
  const read = isLookingAt(conversationId)
  useConversations.getState().applyIncomingMessage(conversationId, message, { read })
  if (read) markConversationRead(conversationId)
}

function applyCallCard(event: RealtimeEvent<'live_call.updated'>): void {
  changeConversation(event.conversationId, (row) => {
    const [card] = row.lastMessage ? applyLiveCallUpdate([row.lastMessage], event) : []
    return card ? withLastMessage(row, card) : row
  })
}

/** Names arrive after the list, people are renamed, the language changes, midnight passes, mutes run out. */
function refreshRows(): void {
  useConversations.setState(({ list }) => {
    const rows = list
      .map(withFreshTexts)
      .map((row) => (row.muted && !isConversationMuted(row) ? { ...row, muted: false, mutedUntil: null } : row))
    return { list: keepIfSame(list, rows) }
  })
}

const namesChanged = (now: Participants, before: Participants) =>
  Object.values(now.byId).some(({ id, name }) => name !== before.byId[id]?.name)

const followConversations = once(() => {
  // The messages hear each event first, or the open chat would seem to lag behind its row and be fetched again.
  followMessageEvents()
  onEvent('hello', useConversations.getState().reload)
  // A direct chat is titled with the other person's name.
  onEvent(['group.pulled', 'participants.roster_changed', 'participants.renamed'], () => reloadConversationsSoon())
  onEvent('message.new', applyMessage)
  onEvent('conversation.updated', applyPatch)
  onEvent('live_call.updated', applyCallCard)
  // No event tells what the person read, muted or pinned on another device meanwhile.
  onAttentionChange((attentive) => attentive && useConversations.getState().loaded && reloadConversationsSoon())

  useParticipants.subscribe((now, before) => namesChanged(now, before) && refreshRows())
  useLocale.subscribe(refreshRows)
  setInterval(refreshRows, MINUTE_MS)
})

export function startConversationsSync(): void {
  followConversations()
  void useConversations.getState().load()
}

/** At the selection itself, so that the answer travels while the chat is being drawn. */
function loadAsSelected(): () => void {
  let openId: string | undefined
  function load() {
    const id = findConversation(useApp.getState().selectedConversationId)?.id
    if (id === openId) return
    openId = id
    if (!id) return
    void useMessages.getState().loadConversation(id)
    noteLastChat(id)
    drawFirst()
  }
  load()
  const stops = [useApp.subscribe(load), useConversations.subscribe(load)]
  return () => {
    for (const stop of stops) stop()
  }
}

/** Keeps the selected conversation loaded once it is listed, and read while the person can see it. */
export function useOpenConversationUpkeep(): void {
  // `isLookingAt` asks for it, but tells of no change.
  useIsAttentive()
  const selectedId = useApp((app) => app.selectedConversationId)
  const listedId = useConversations(() => findConversation(selectedId)?.id)
  const inView = useApp(() => isLookingAt(listedId ?? ''))
  useEffect(loadAsSelected, [])
  useEffect(() => {
    // A panel may cover the chat in the very step that opens it.
    if (listedId && inView && isLookingAt(listedId)) markConversationRead(listedId)
  }, [listedId, inView])
}
