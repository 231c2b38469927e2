import type { Day, Iso, Repeatable } from '../common'
import { buildQuery, del, flag, get, patch, path, post, postOnce } from '../request'
import type { ProjectStatus } from './projects'
import type { WorkItemStatus } from './work-items'

export interface Board {
  id: string
  title: string
  description: string | null
  createdBy: string | null
  createdAt: Iso
  updatedAt: Iso
}

export interface BoardSummary extends Omit<Board, 'createdAt'> {
  projectName: string | null
  projectStatus: ProjectStatus | null
}

export type ColumnKind = 'todo' | 'doing' | 'done'

export interface BoardColumn {
  id: string
  title: string
  kind: ColumnKind | null
  position: number
}

export interface BoardCard {
  id: string
  columnId: string
  /** Smaller comes first; moves take midpoints, so fractions occur. */
  position: number
  title: string
  description: string | null
  assigneeId: string | null
  dueOn: Day | null
  commentCount: number
  mentions: string[]
  workItemId: string | null
  /** Older cards say "waiting" for "waiting_input" and "open" for "ready". */
  workItemStatus: WorkItemStatus | 'waiting' | 'open' | null
  createdBy: string
  createdAt: Iso
  updatedAt: Iso
}

export interface BoardSnapshot extends Board {
  projectStatus: ProjectStatus | null
  /** In the order shown. */
  columns: BoardColumn[]
  cards: BoardCard[]
}

export interface CardComment {
  id: string
  authorId: string
  body: string
  createdAt: Iso
}

export interface CardLookup {
  board: Board
  column: BoardColumn
  card: BoardCard
}

export type ColumnChanges = Partial<Pick<BoardColumn, 'title' | 'kind'>>
export type CardInput = Pick<BoardCard, 'columnId' | 'title'>
export type CardChanges = Partial<
  Pick<BoardCard, 'title' | 'description' | 'columnId' | 'position' | 'assigneeId' | 'dueOn'>
>

export const listBoards = (includeArchived = false) =>
  get<BoardSummary[]>(`/boards${buildQuery({ includeArchived: flag(includeArchived) })}`)
export const getBoard = (boardId: string) => get<BoardSnapshot>(path`/boards/${boardId}`)
export const createBoard = (board: Repeatable<{ title: string; description?: string }>) => post<Board>('/boards', board)
export const updateBoard = (boardId: string, changes: { title: string }) => patch(path`/boards/${boardId}`, changes)
export const deleteBoard = (boardId: string) => del(path`/boards/${boardId}`)
export const addBoardColumn = (boardId: string, title: string) => postOnce(path`/boards/${boardId}/columns`, { title })
export const updateBoardColumn = (boardId: string, columnId: string, changes: ColumnChanges) =>
  patch(path`/boards/${boardId}/columns/${columnId}`, changes)
export const deleteBoardColumn = (boardId: string, columnId: string) =>
  del(path`/boards/${boardId}/columns/${columnId}`)
export const getBoardCard = (cardId: string) => get<CardLookup>(path`/cards/${cardId}`)
export const createCard = (boardId: string, card: CardInput) => postOnce(path`/boards/${boardId}/cards`, card)
export const updateCard = (boardId: string, cardId: string, changes: CardChanges) =>
  patch(path`/boards/${boardId}/cards/${cardId}`, changes)
export const deleteCard = (boardId: string, cardId: string) => del(path`/boards/${boardId}/cards/${cardId}`)
export const listCardComments = (boardId: string, cardId: string) =>
  get<CardComment[]>(path`/boards/${boardId}/cards/${cardId}/comments`)
export const addCardComment = (boardId: string, cardId: string, body: string) =>
  postOnce(path`/boards/${boardId}/cards/${cardId}/comments`, { body })
export const deleteCardComment = (boardId: string, cardId: string, commentId: string) =>
  del(path`/boards/${boardId}/cards/${cardId}/comments/${commentId}`)
