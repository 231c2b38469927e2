import { api } from '../api'
import type { ApiMessage } from '../api/chat/messages'
import { normalizeMessage } from '../chat/message'
import { liesAhead, mergeLatest, mergeMessages, oldestSequence } from '../chat/message-list'
import { fetchLatestMessages, fetchPage, MESSAGE_PAGE_SIZE } from '../chat/message-pages'
import { withEntry, withMember } from '../collections'
import { errorMessage } from '../errors'
import { translate } from '../i18n'
import { rememberContext, runIfContextUnchanged } from '../session/session'
import { errorStatus, isDefinitiveFailure } from '../transport/api-error'
import { useApp } from './app'
import { coalesced } from './loading'
import { noteOpened } from './messages-memory'
import {
  FIRST_ITEM_INDEX_BASE,
  type ListChange,
  type MessageLoading,
  type MessagesState,
  pageReplay,
  type SetMessages,
  selectStoredMessages,
  withList,
} from './messages-state'

const RELOAD_RETRY_MS = 3000

interface Page {
  size: number
  /** The sequence of its oldest message. */
  from: number
  /** Folds the page into the list as it is by now. */
  mergeInto: ListChange
}

async function pageOf(
  conversationId: string,
  load: () => Promise<ApiMessage[]>,
  merge: typeof mergeLatest = mergeMessages,
): Promise<Page> {
  const { answer, catchUp } = await pageReplay.during(load, conversationId)
  return {
    size: answer.length,
    from: answer[0]?.sequence ?? 0,
    mergeInto: (list) => catchUp(merge(list, answer.map(normalizeMessage))),
  }
}

const isSelected = (conversationId: string) => useApp.getState().selectedConversationId === conversationId

const isGone = (error: unknown) =>
  errorStatus(error) === 404 || (error instanceof Error && /\b404\b|not found/i.test(error.message))

function withPage(state: MessagesState, id: string, page: Page): MessagesState {
  const list = page.mergeInto(selectStoredMessages(state, id))
  const oldest = oldestSequence(list) ?? 0
  const mayHaveMore = oldest !== 1 && (page.size >= MESSAGE_PAGE_SIZE || oldest > page.from)
  return {
    ...state,
    byConvo: withEntry(state.byConvo, id, list),
    hasMoreOlder: withEntry(state.hasMoreOlder, id, mayHaveMore),
  }
}

export function messageLoading(set: SetMessages, get: () => MessagesState): MessageLoading {
  const held = (id: string) => selectStoredMessages(get(), id)
  const mark = (flag: 'loading' | 'loadingOlder' | 'loaded' | 'outdated', id: string, on: boolean) =>
    set((state) => ({ [flag]: withMember(state[flag], id, on) }))

  /** Page by page behind the scenes, so that the newest messages need not wait for it. It adds none. */
  async function rereadHeld(id: string, below: number, isSameContext: () => boolean) {
    const oldest = () => oldestSequence(held(id)) ?? Number.POSITIVE_INFINITY
    for (let before = below; isSameContext() && before > oldest(); before -= MESSAGE_PAGE_SIZE) {
      const page = await pageOf(id, async () =>
        (await fetchPage(id, before)).filter((each) => each.sequence >= oldest()),
      )
      if (isSameContext()) set((state) => withList(state, id, page.mergeInto))
    }
  }

  async function fetchLatest(id: string) {
    const isSameContext = rememberContext()
    const wasOutdated = get().outdated.has(id)
    function stayOutdated(error: unknown): never {
      if (wasOutdated && isSameContext()) mark('outdated', id, true)
      throw error
    }
    mark('outdated', id, false)
    // What events alone have brought may be years old, and is not worth every page between.
    const known = id in get().hasMoreOlder ? held(id) : []
    const page = await pageOf(id, () => fetchLatestMessages(id, known), mergeLatest).catch(stayOutdated)
    if (!isSameContext()) return
    set((state) => ({
      ...withPage(state, id, page),
      loaded: withMember(state.loaded, id, true),
      errors: withEntry(state.errors, id, undefined),
      firstItemIndex: withEntry(state.firstItemIndex, id, state.firstItemIndex[id] ?? FIRST_ITEM_INDEX_BASE),
    }))
    if (!wasOutdated) return
    rereadHeld(id, page.from, isSameContext)
      .catch(stayOutdated)
      .catch((error) => reloadLater(id, error, isSameContext))
  }

  function showFailure(id: string, error: unknown) {
    const text = error instanceof Error ? errorMessage(error) : translate('chat.loadFailedUnknown')
    if (!isGone(error)) set((state) => ({ errors: withEntry(state.errors, id, text) }))
    else if (isSelected(id)) useApp.getState().selectConversation(null)
  }

  function prepend(id: string, page: Page) {
    set((state) => {
      const next = withPage(state, id, page)
      const added = selectStoredMessages(next, id).length - selectStoredMessages(state, id).length
      const first = (state.firstItemIndex[id] ?? FIRST_ITEM_INDEX_BASE) - added
      return { ...next, firstItemIndex: withEntry(state.firstItemIndex, id, first) }
    })
  }

  const retries = new Map<string, ReturnType<typeof setTimeout>>()

  /** A reload that fails may leave a gap: it is closed soon while the chat is open, else when it is opened next. */
  function reloadLater(id: string, error: unknown, isSameContext: () => boolean) {
    console.warn('[messages] reload failed', error)
    if (isDefinitiveFailure(error)) return
    function retry() {
      if (isSameContext() && isSelected(id)) void get().reloadConversation(id)
      else if (isSameContext()) mark('loaded', id, false)
    }
    clearTimeout(retries.get(id))
    retries.set(id, setTimeout(retry, RELOAD_RETRY_MS))
  }

  return {
    async loadConversation(id) {
      set((state) => noteOpened(state, id))
      if (get().loaded.has(id) || get().loading.has(id)) return
      const isSameContext = rememberContext()
      set((state) => ({ loading: withMember(state.loading, id, true), errors: withEntry(state.errors, id, undefined) }))
      await fetchLatest(id).catch((error) => {
        console.warn('[messages] loadConversation failed', error)
        if (isSameContext()) showFailure(id, error)
        // Only an empty list shows its failure; a few messages would pass for the whole chat.
        if (held(id).length) reloadLater(id, error, isSameContext)
      })
      if (isSameContext()) mark('loading', id, false)
    },

    async reloadConversation(id) {
      const isSameContext = rememberContext()
      await fetchLatest(id).catch((error) => reloadLater(id, error, isSameContext))
    },

    reloadSoon: coalesced((id) => get().reloadConversation(id)),

    async loadOlder(id) {
      const { loaded, hasMoreOlder, loadingOlder } = get()
      if (!loaded.has(id) || hasMoreOlder[id] === false || loadingOlder.has(id) || !held(id).length) return
      const oldest = oldestSequence(held(id)) ?? 0
      if (oldest <= 1) return set(() => ({ hasMoreOlder: withEntry(hasMoreOlder, id, false) }))
      const isSameContext = rememberContext()
      mark('loadingOlder', id, true)
      try {
        const page = await pageOf(id, () => fetchPage(id, oldest))
        // The list may have been cut meanwhile; the page would no longer touch it.
        if (isSameContext() && (oldestSequence(held(id)) ?? 0) <= oldest)
          prepend(id, { ...page, from: page.from || oldest })
      } catch (error) {
        console.warn('[messages] loadOlder failed', error)
        // Whoever waits at the top of the list scrolls no further, and would ask for no more.
        const isStillMissing = () => isSameContext() && isSelected(id) && oldestSequence(held(id)) === oldest
        const retry = () => void (isStillMissing() && get().loadOlder(id))
        if (!isDefinitiveFailure(error)) setTimeout(retry, RELOAD_RETRY_MS)
      }
      if (isSameContext()) mark('loadingOlder', id, false)
    },

    retryLoad(id) {
      mark('loaded', id, false)
      return get().loadConversation(id)
    },

    async loadReplies(id, rootId) {
      // Replies are newer than their root, so with the root held they never lie before the list's start.
      const holdsRoot = () => held(id).some((message) => message.id === rootId)
      await runIfContextUnchanged(
        () => pageOf(id, async () => (await api.getReplies(id, rootId)).filter((reply) => !liesAhead(held(id), reply))),
        (page) => holdsRoot() && set((state) => withList(state, id, page.mergeInto)),
      )
    },
  }
}
