// A window stays open for weeks. The conversations opened last keep all that was loaded; the others keep enough
// to be painted at once, and page backwards again when asked.
import { undeliveredOf } from '../chat/message-list'
import { MESSAGE_PAGE_SIZE } from '../chat/message-pages'
import { withEntry } from '../collections'
import { useApp } from './app'
import { FIRST_ITEM_INDEX_BASE, type MessagesData, selectStoredMessages, withList } from './messages-state'

const KEPT_WHOLE = 5
const LONGEST_RESTING_LIST = 3 * MESSAGE_PAGE_SIZE

let lastOpened: string[] = []

export function withoutSurplus<State extends MessagesData>(state: State, id: string): State {
  const list = selectStoredMessages(state, id)
  if (list.length <= LONGEST_RESTING_LIST || lastOpened.includes(id)) return state
  const surplus = list.length - MESSAGE_PAGE_SIZE - undeliveredOf(list).length
  if (surplus <= 0 || useApp.getState().selectedConversationId === id) return state
  return {
    ...withList(state, id, () => list.slice(surplus)),
    hasMoreOlder: withEntry(state.hasMoreOlder, id, true),
    firstItemIndex: withEntry(state.firstItemIndex, id, (state.firstItemIndex[id] ?? FIRST_ITEM_INDEX_BASE) + surplus),
  }
}

export function noteOpened<State extends MessagesData>(state: State, id: string): State {
  const opened = [...new Set([id, ...lastOpened])]
  const displaced = opened[KEPT_WHOLE]
  lastOpened = opened.slice(0, KEPT_WHOLE)
  return displaced ? withoutSurplus(state, displaced) : state
}
