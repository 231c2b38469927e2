import { api } from '../../api'
import type { CardChanges, CardInput, ColumnKind } from '../../api/work/boards'
import { withEntry } from '../../collections'
import { createOnce } from '../../request-key'
import { positionAt } from '../../rules/work/boards'
import { rememberContext } from '../../session/session'
import { commit } from '../loading'
import { toastCardMoveError } from '../status-toast'
import type { BoardReads } from './reads'
import { type BoardsData, type SetBoards, withCardChanged, withCards, withoutBoard, withoutLookup } from './state'

/** Nothing changes before the server has agreed, except in a move. Failures reach the caller. */
export function boardWrites(set: SetBoards, get: () => BoardsData & BoardReads) {
  async function write(request: () => Promise<unknown>, after: () => unknown): Promise<void> {
    await commit(request, after)
  }
  const change = (boardId: string, request: () => Promise<unknown>) => write(request, () => get().refreshBoard(boardId))

  async function patchCard(boardId: string, cardId: string, changes: CardChanges) {
    const isSameContext = rememberContext()
    try {
      await change(boardId, () => api.updateCard(boardId, cardId, changes))
      set(withoutLookup(cardId))
    } catch (error) {
      if (isSameContext()) toastCardMoveError(error)
      throw error
    }
  }

  /** The card is drawn in its new place at once. A refusal is told in the status line and taken back. */
  async function moveCardOptimistic(boardId: string, cardId: string, columnId: string, index: number) {
    const cards = get().snapshots[boardId]?.cards
    if (!cards) return patchCard(boardId, cardId, { columnId })
    const card = cards.find(({ id }) => id === cardId)
    if (!card) return

    const isSameContext = rememberContext()
    const move = { columnId, position: positionAt(cards, cardId, columnId, index) }
    const endMove = () => get().moves[cardId] === move && set({ moves: withEntry(get().moves, cardId, undefined) })
    set({ moves: { ...get().moves, [cardId]: move } })
    set(withCardChanged(boardId, cardId, move))
    try {
      await api.updateCard(boardId, cardId, move)
      endMove()
      set(withoutLookup(cardId))
    } catch (error) {
      if (!isSameContext()) return
      toastCardMoveError(error)
      console.warn('[boards] move failed, refetching', error)
      endMove()
      // Without a network the refresh fails too, and the card would stay where it never arrived.
      set(withCardChanged(boardId, cardId, { columnId: card.columnId, position: card.position }))
      await get().refreshBoard(boardId)
    }
  }

  return {
    async createBoard(title: string, description?: string): Promise<string> {
      const isSameContext = rememberContext()
      // The key outlives a failed load too: trying again must not make a second board.
      return createOnce('board', { title, description: description ?? null }, async (requestId) => {
        const { id } = await commit(() => api.createBoard({ title, description, requestId }), get().loadList)
        if (!isSameContext()) return id
        set({ selectedId: id })
        await get().loadBoard(id)
        return id
      })
    },
    renameBoard: (boardId: string, title: string) =>
      write(
        () => api.updateBoard(boardId, { title }),
        () => Promise.all([get().loadList(), get().refreshBoard(boardId)]),
      ),
    deleteBoard: (boardId: string) =>
      write(
        () => api.deleteBoard(boardId),
        () => set(withoutBoard(boardId)),
      ),

    addColumn: (boardId: string, title: string) => change(boardId, () => api.addBoardColumn(boardId, title)),
    renameColumn: (boardId: string, columnId: string, title: string) =>
      change(boardId, () => api.updateBoardColumn(boardId, columnId, { title })),
    setColumnKind: (boardId: string, columnId: string, kind: ColumnKind | null) =>
      change(boardId, () => api.updateBoardColumn(boardId, columnId, { kind })),
    deleteColumn: (boardId: string, columnId: string) =>
      change(boardId, () => api.deleteBoardColumn(boardId, columnId)),

    addCard: (boardId: string, card: CardInput) => change(boardId, () => api.createCard(boardId, card)),
    patchCard,
    moveCardOptimistic,
    deleteCard: (boardId: string, cardId: string) =>
      write(
        () => api.deleteCard(boardId, cardId),
        () => {
          set(withCards(boardId, (cards) => cards.filter(({ id }) => id !== cardId)))
          set(withoutLookup(cardId))
        },
      ),

    addComment: (boardId: string, cardId: string, body: string) =>
      write(
        () => api.addCardComment(boardId, cardId, body),
        async () => {
          await get().loadComments(boardId, cardId)
          // Counted, not raised by one: the comment's event may have refreshed the board already.
          const commentCount = get().comments[cardId]?.length
          if (commentCount) set(withCardChanged(boardId, cardId, { commentCount }))
        },
      ),
  }
}

export type BoardWrites = ReturnType<typeof boardWrites>
