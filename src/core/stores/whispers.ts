import { api } from '../api'
import type { ApiWhisperMessage, ApiWhisperThread } from '../api/chat/whispers'
import type { RealtimeEvent } from '../api/events'
import type { MessageSource } from '../chat/message'
import { keepIfSame, withEntry } from '../collections'
import { errorMessage } from '../errors'
import { once } from '../once'
import { onContextChange, useSession } from '../session/session'
import { createStore } from '../store'
import { onEvent } from '../transport/events'
import { coalesced, createLoader } from './loading'

/** The digital employees' private threads, which only the company's owner may read. */
export interface Whispers {
  list: ApiWhisperThread[]
  byId: Record<string, ApiWhisperMessage[]>
  streaming: Record<string, string>
  loaded: boolean
  loadError: string | null
  /** By thread: why its messages could not be fetched. */
  errors: Record<string, string>
  /** Empties the store first; `refreshList` doesn't. */
  loadList(): Promise<void>
  refreshList(): Promise<void>
  loadMessages(threadId: string): Promise<void>
}

const NO_MESSAGES: ApiWhisperMessage[] = []
const NOTHING_HEARD = { list: [], byId: {}, streaming: {}, loaded: false, loadError: null, errors: {} }

const loader = createLoader<ApiWhisperMessage[]>()

/** While the role isn't known the server decides. */
function canReadWhispers(): boolean {
  const { companies, activeCompanyId } = useSession.getState()
  return (companies.find((company) => company.id === activeCompanyId)?.role ?? 'owner') === 'owner'
}

export const selectWhisperMessages = (state: Whispers, threadId: string) => state.byId[threadId] ?? NO_MESSAGES

function noteFailure(operation: string, error: unknown): string {
  console.warn(`[whispers] ${operation} failed`, error)
  return errorMessage(error)
}

export const useWhispers = createStore<Whispers>((set) => {
  async function fetchList(operation: string) {
    if (!canReadWhispers()) return
    await loader.run({
      request: api.getWhispers,
      onAnswer: (list) => set((state) => ({ list: keepIfSame(state.list, list), loaded: true, loadError: null })),
      onFailure: (error) => set({ loadError: noteFailure(operation, error) }),
    })
  }
  return {
    ...NOTHING_HEARD,
    loadList() {
      set({ ...NOTHING_HEARD, loaded: !canReadWhispers() })
      return fetchList('loadList')
    },
    refreshList: () => fetchList('refreshList'),
    loadMessages(threadId) {
      const setError = (error?: string) => set(({ errors }) => ({ errors: withEntry(errors, threadId, error) }))
      setError()
      return loader.run({
        key: threadId,
        request: () => api.getWhisperMessages(threadId),
        onAnswer: (answer, catchUp) => set(({ byId }) => ({ byId: { ...byId, [threadId]: catchUp(answer) } })),
        onFailure: (error) => setError(noteFailure('loadMessages', error)),
      })
    },
  }
})

onContextChange(() => useWhispers.setState(NOTHING_HEARD))

function toWhisperMessage(source: MessageSource): ApiWhisperMessage {
  const { id, conversationId, authorId, kind, body, sequence = 0 } = source
  const createdAt = source.createdAt ?? source.at ?? new Date().toISOString()
  return { id, conversationId, authorId, kind, body, sequence, tool: source.tool ?? null, createdAt }
}

function hear({ conversationId: threadId, message }: RealtimeEvent<'message.new'>): void {
  const state = useWhispers.getState()
  if (!state.list.some((thread) => thread.id === threadId)) return
  const add = (messages: ApiWhisperMessage[]) =>
    messages.some(({ id }) => id === message.id)
      ? messages
      : [...messages, toWhisperMessage(message)].sort((a, b) => a.sequence - b.sequence)
  loader.note(add, threadId)
  useWhispers.setState({ byId: { ...state.byId, [threadId]: add(selectWhisperMessages(state, threadId)) } })
}

const followWhispers = once(() => {
  const { refreshList, loadMessages } = useWhispers.getState()
  const refreshSoon = coalesced(refreshList)
  onEvent('hello', () => {
    void refreshList()
    for (const threadId of Object.keys(useWhispers.getState().byId)) void loadMessages(threadId)
  })
  // Any message may be the first of a new thread.
  onEvent('message.new', (event) => {
    hear(event)
    refreshSoon()
  })
})

export function startWhispersSync(): void {
  followWhispers()
  const { loaded, loadList, refreshList } = useWhispers.getState()
  // A page that was opened first shows the threads already.
  void (loaded ? refreshList() : loadList())
}
