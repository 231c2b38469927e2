import type { Day } from '../../api/common'
import type { BoardCard, BoardColumn, BoardSnapshot, CardLookup, ColumnKind } from '../../api/work/boards'
import { isCompanyManager } from '../company/roles'
import { clamp } from '../values'

export const COLUMN_KINDS = ['todo', 'doing', 'done'] as const
export const BOARD_TITLE_MAX = 200

export const canEditBoardStructure = (role: string | null, userId: string | null, createdBy: string | null) =>
  isCompanyManager(role) || (userId !== null && userId === createdBy)

interface ShownCards {
  paused: boolean
  cancelled: boolean
}

/** In the order in which their columns show them. */
export const visibleBoardCards = (cards: readonly BoardCard[], shown: ShownCards) =>
  cards
    .filter(({ workItemStatus: status }) => (status === 'paused' || status === 'cancelled' ? shown[status] : true))
    .sort((a, b) => a.position - b.position)

export function findBoardCard(snapshot: BoardSnapshot, cardId: string): CardLookup | null {
  const { id, title, description, createdBy, createdAt, updatedAt } = snapshot
  const card = snapshot.cards.find((each) => each.id === cardId)
  const column = snapshot.columns.find((each) => each.id === card?.columnId)
  return card && column ? { board: { id, title, description, createdBy, createdAt, updatedAt }, column, card } : null
}

const POSITION_STEP = 1000

/** The position that puts a card at `index` among the column's other cards, without moving any of them. */
export function positionAt(cards: readonly BoardCard[], cardId: string, columnId: string, index: number): number {
  const positions = cards
    .filter((card) => card.columnId === columnId && card.id !== cardId)
    .map((card) => card.position)
    .sort((a, b) => a - b)
  const gap = clamp(index, 0, positions.length)
  const [before, after] = [positions[gap - 1], positions[gap]]
  if (before === undefined) return after === undefined ? POSITION_STEP : after - POSITION_STEP
  return after === undefined ? before + POSITION_STEP : (before + after) / 2
}

const TODO_TITLE = /^(?:to ?do|待办|待开始)$/i

/** The column that receives new cards. */
export function defaultTodoColumnId(columns: readonly BoardColumn[]): string | null {
  const ordered = columns.toSorted((a, b) => a.position - b.position)
  const todo = ordered.find(({ kind }) => kind === 'todo') ?? ordered.find(({ title }) => TODO_TITLE.test(title.trim()))
  return (todo ?? ordered[0])?.id ?? null
}

type DueDateState = 'none' | 'date' | 'overdue' | 'unclassified' | 'today'

/** In a column without a kind nobody can tell whether a card is done, so it is never called overdue. */
export function dueDateState(dueOn: Day | null | undefined, columnKind: ColumnKind | null, asOf: Day): DueDateState {
  if (!dueOn) return 'none'
  if (columnKind === 'done') return 'date'
  if (dueOn < asOf) return columnKind ? 'overdue' : 'unclassified'
  return columnKind && dueOn === asOf ? 'today' : 'date'
}
