import type { BoardCard, BoardSnapshot, CardLookup } from '../api/boards'
import { clamp } from './values'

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
