import type { BoardCard, BoardSnapshot, BoardSummary, CardComment, CardLookup } from '../../api/work/boards'
import { withEntry } from '../../collections'

export interface BoardsData {
  list: BoardSummary[]
  loadingList: boolean
  /** The list also holds the boards of archived projects. */
  includeArchived: boolean
  selectedId: string | null
  /** By board id: every board loaded so far. */
  snapshots: Record<string, BoardSnapshot>
  loadingBoardId: string | null
  /** By card id. */
  comments: Record<string, CardComment[]>
  cardLookups: Record<string, CardLookup>
  loadingCardId: string | null
  /** By card id: moves that the server has not answered yet. A snapshot that arrives meanwhile must not undo them. */
  moves: Record<string, Pick<BoardCard, 'columnId' | 'position'>>
}

export const NO_BOARDS: BoardsData = {
  list: [],
  loadingList: false,
  includeArchived: false,
  selectedId: null,
  snapshots: {},
  loadingBoardId: null,
  comments: {},
  cardLookups: {},
  loadingCardId: null,
  moves: {},
}

export type Change = (data: BoardsData) => Partial<BoardsData>
export type SetBoards = (change: Partial<BoardsData> | Change) => void

export const withSnapshot =
  (snapshot: BoardSnapshot): Change =>
  ({ snapshots, moves }) => {
    const cards = snapshot.cards.map((card) => (moves[card.id] ? { ...card, ...moves[card.id] } : card))
    return { snapshots: { ...snapshots, [snapshot.id]: { ...snapshot, cards } } }
  }

/** Changes nothing when the board isn't held. */
export const withCards =
  (boardId: string, edit: (cards: BoardCard[]) => BoardCard[]): Change =>
  (data) => {
    const snapshot = data.snapshots[boardId]
    return snapshot ? withSnapshot({ ...snapshot, cards: edit(snapshot.cards) })(data) : {}
  }

export const withCardChanged = (boardId: string, cardId: string, changes: Partial<BoardCard>) =>
  withCards(boardId, (cards) => cards.map((card) => (card.id === cardId ? { ...card, ...changes } : card)))

export const withoutLookup =
  (cardId: string): Change =>
  ({ cardLookups }) => ({ cardLookups: withEntry(cardLookups, cardId, undefined) })

export const withoutBoard =
  (boardId: string): Change =>
  ({ list, snapshots, cardLookups, selectedId }) => ({
    list: list.filter(({ id }) => id !== boardId),
    snapshots: withEntry(snapshots, boardId, undefined),
    cardLookups: Object.fromEntries(Object.entries(cardLookups).filter(([, { board }]) => board.id !== boardId)),
    selectedId: selectedId === boardId ? null : selectedId,
  })
