import { api } from '../../api'
import type { CardLookup } from '../../api/work/boards'
import { findBoardCard } from '../../rules/work/boards'
import { rememberContext } from '../../session/session'
import { commit, createLoader } from '../loading'
import { type BoardsData, type SetBoards, withCards, withoutLookup, withSnapshot } from './state'

const LIST_CHANGES = ['board.created', 'board.updated', 'board.deleted']

/** For loads that nobody waits for: what is held stays. */
export const inBackground = (load: Promise<void>) => load.catch((error) => console.warn('[boards] load failed', error))

/** Failures reach the caller, except those of `refreshBoard`. */
export function boardReads(set: SetBoards, get: () => BoardsData) {
  /** The list loads under no key, a board under its id, comments under their card's. */
  const loader = createLoader()

  function loadList() {
    set({ loadingList: true })
    return loader.run({
      request: () => api.listBoards(get().includeArchived),
      onAnswer: (list) => set({ list }),
      onEnd: () => set({ loadingList: false }),
    })
  }

  const fetchBoard = (boardId: string) =>
    loader.run({
      key: boardId,
      request: () => api.getBoard(boardId),
      onAnswer: (snapshot) => set(withSnapshot(snapshot)),
      onEnd() {
        if (get().loadingBoardId === boardId) set({ loadingBoardId: null })
      },
    })

  function loadBoard(boardId: string) {
    set({ loadingBoardId: boardId })
    return fetchBoard(boardId)
  }

  const refreshBoard = (boardId: string) => inBackground(fetchBoard(boardId))

  const loadComments = (boardId: string, cardId: string) =>
    loader.run({
      key: cardId,
      request: () => api.listCardComments(boardId, cardId),
      onAnswer: (list) => set({ comments: { ...get().comments, [cardId]: list } }),
    })

  const findHeld = (cardId: string) =>
    Object.values(get().snapshots)
      .map((snapshot) => findBoardCard(snapshot, cardId))
      .find(Boolean)

  /** When the server can't find a card by its id, the boards are searched one by one. */
  async function fetchCard(cardId: string): Promise<CardLookup> {
    const isSameContext = rememberContext()
    try {
      return await api.getBoardCard(cardId)
    } catch (error) {
      if (isSameContext()) await loadList()
      for (const { id } of get().list) {
        if (!isSameContext()) break
        if (!get().snapshots[id]) await fetchBoard(id)
        const found = findHeld(cardId)
        if (found) return found
      }
      throw error
    }
  }

  function keepLookup(lookup: CardLookup) {
    const { board, card } = lookup
    set({ cardLookups: { ...get().cardLookups, [card.id]: lookup } })
    set(withCards(board.id, (cards) => [...cards.filter(({ id }) => id !== card.id), card]))
  }

  return {
    loadList,
    loadBoard,
    refreshBoard,
    loadComments,

    renewRefresh(boardId: string) {
      if (loader.isRunning(boardId)) void refreshBoard(boardId)
    },

    /** For a screen, which says why the list can't be loaded: waits for the load on its way, or begins one. */
    awaitList: () => loader.running() ?? loadList(),

    setIncludeArchived(includeArchived: boolean) {
      set({ includeArchived, selectedId: null, list: [] })
      void inBackground(loadList())
    },

    selectBoard(selectedId: string | null) {
      set({ selectedId })
      if (selectedId && !get().snapshots[selectedId]) void inBackground(loadBoard(selectedId))
    },

    async loadCard(cardId: string): Promise<CardLookup> {
      const known = get().cardLookups[cardId]
      if (known) return known
      const isSameContext = rememberContext()
      set({ loadingCardId: cardId })
      try {
        // A snapshot that is being refreshed would hand out the card as it was before the change.
        const held = findHeld(cardId)
        if (held) await loader.running(held.board.id)?.catch(() => {})
        return await commit(
          async () => findHeld(cardId) ?? fetchCard(cardId),
          (lookup) => isSameContext() && keepLookup(lookup),
        )
      } finally {
        if (isSameContext() && get().loadingCardId === cardId) set({ loadingCardId: null })
      }
    },

    applyEvent(kind: string, boardId: string, cardId?: string) {
      if (LIST_CHANGES.includes(kind)) void inBackground(loadList())
      // Projects and work without a card name no board.
      if (!boardId) return
      // A load on its way may be older than the event, so it is repeated as well.
      const isWanted = boardId in get().snapshots || boardId === get().selectedId || loader.isRunning(boardId)
      if (isWanted) void refreshBoard(boardId)
      if (!cardId) return
      set(withoutLookup(cardId))
      if (get().comments[cardId]) void inBackground(loadComments(boardId, cardId))
    },

    /** Events are not replayed after an outage, so whatever is held is read again. */
    catchUp() {
      const { list, snapshots, comments } = get()
      if (list.length > 0) void inBackground(loadList())
      for (const { id, cards } of Object.values(snapshots)) {
        void refreshBoard(id)
        for (const card of cards) if (comments[card.id]) void inBackground(loadComments(id, card.id))
      }
      set({ cardLookups: {} })
    },
  }
}

export type BoardReads = ReturnType<typeof boardReads>
