import { api } from '../api'
import type { DocumentInput, DocumentSummary } from '../api/knowledge/documents'
import { createOnce } from '../request-key'
import { onContextChange } from '../session/session'
import { createStore } from '../store'
import { onEvent } from '../transport/events'
import { commit, createLoader } from './loading'

/** Every operation lets a failure reach its caller and leaves the store as it was. */
interface Documents {
  list: DocumentSummary[]
  loaded: boolean
  selectedId: string | null
  select(id: string | null): void
  /** Only if the list isn't there yet. */
  load(): Promise<void>
  reload(): Promise<void>
  reset(): void
  create(input?: DocumentInput): Promise<DocumentSummary>
  rename(id: string, title: string): Promise<void>
  remove(id: string): Promise<void>
}

const EMPTY = { list: [], loaded: false, selectedId: null }
const loader = createLoader()

export const useDocuments = createStore<Documents>((set, get) => {
  const without = (id: string) => get().list.filter((document) => document.id !== id)
  return {
    ...EMPTY,
    select: (selectedId) => set({ selectedId }),
    reset: () => set(EMPTY),

    async load() {
      if (get().loaded) return
      await (loader.running() ??
        loader.run({ request: api.listDocuments, onAnswer: ({ documents }) => set({ list: documents, loaded: true }) }))
    },

    reload() {
      // A document selected since may be newer than this answer.
      const checkedId = get().selectedId
      return loader.run({
        request: api.listDocuments,
        onAnswer({ documents }) {
          const gone = get().selectedId === checkedId && !documents.some(({ id }) => id === checkedId)
          set({ list: documents, loaded: true, ...(gone && { selectedId: null }) })
        },
      })
    },

    create(input = {}) {
      const identity = { title: input.title ?? 'Untitled', conversationId: input.conversationId ?? null }
      return commit(
        () => createOnce('document', identity, (requestId) => api.createDocument({ ...input, requestId })),
        (created) => set({ list: [created, ...without(created.id)], selectedId: created.id }),
      )
    },

    async rename(id, title) {
      await commit(
        () => api.renameDocument(id, title),
        () => {
          const updatedAt = new Date().toISOString()
          set({ list: get().list.map((held) => (held.id === id ? { ...held, title, updatedAt } : held)) })
        },
      )
    },

    async remove(id) {
      await commit(
        () => api.deleteDocument(id),
        () => set({ list: without(id), ...(get().selectedId === id && { selectedId: null }) }),
      )
    },
  }
})

onContextChange(() => useDocuments.getState().reset())

onEvent(['doc.changed', 'hello'], () => {
  const { loaded, reload } = useDocuments.getState()
  if (loaded || loader.isRunning()) reload().catch((error) => console.warn('[documents] refresh failed', error))
})
