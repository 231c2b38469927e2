import { api } from '../../api'
import type { CardChanges, CardInput, ColumnKind } from '../../api/work/boards'
import { withEntry } from '../../collections'
import { rememberPlace } from '../../navigation/place'
import { createOnce } from '../../request-key'
import { positionAt } from '../../rules/work/boards'
import { rememberContext } from '../../session/session'
import { commit } from '../loading'
import { toastCardMoveError, toastFailure } from '../status-toast'
import { type BoardReads, inBackground } from './reads'
import { type BoardsData, type SetBoards, withCardChanged, withCards, withoutBoard, withoutLookup } from './state'

/**
 * Nothing changes before the server has agreed, except in a move. A write's failure reaches the caller; that of a read
 * after it never does, or the person would send the same thing twice.
 */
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
      if (isSameContext() && !toastCardMoveError(error)) toastFailure(error)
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
      // Overtakes a refresh that is on its way, and may still show the card where it was.
      if (isSameContext()) get().renewRefresh(boardId)
      endMove()
      set(withoutLookup(cardId))
    } catch (error) {
      if (!isSameContext()) return
      if (!toastCardMoveError(error)) toastFailure(error)
      console.warn('[boards] move failed, refetching', error)
      endMove()
      // Without a network the refresh fails too, and the card would stay where it never arrived.
      set(withCardChanged(boardId, cardId, { columnId: card.columnId, position: card.position }))
      await get().refreshBoard(boardId)
    }
  }

  return {
    async createBoard(title: string, description?: string): Promise<string> {
      const isSamePlace = rememberPlace()
      const { selectedId } = get()
      return createOnce('board', { title, description: description ?? null }, async (requestId) => {
        const { id } = await commit(
          () => api.createBoard({ title, description, requestId }),
          () => inBackground(get().loadList()),
        )
        // Opening it would close the card in which the person writes by now.
        if (!isSamePlace() || (selectedId && get().selectedId !== selectedId)) return id
        set({ selectedId: id })
        await inBackground(get().loadBoard(id))
        return id
      })
    },
    renameBoard: (boardId: string, title: string) =>
      write(
        () => api.updateBoard(boardId, { title }),
        () => Promise.all([inBackground(get().loadList()), get().refreshBoard(boardId)]),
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
          await inBackground(get().loadComments(boardId, cardId))
          // Counted, not raised by one: the comment's event may have refreshed the board already.
          const commentCount = get().comments[cardId]?.length
          if (commentCount) set(withCardChanged(boardId, cardId, { commentCount }))
        },
      ),
  }
}

export type BoardWrites = ReturnType<typeof boardWrites>
