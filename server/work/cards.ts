import type { ColumnKind } from '@/core/api/work/boards'
import type { App } from '../app'
import { found } from '../http/refusal'
import { newId } from '../ids'
import { now } from '../time'
import type { BoardRecord, CardRecord, WorkItemRecord } from './records'

const POSITION_STEP = 1000
const SMALLEST_GAP = 1e-6

export const cardOf = ({ db }: App, { id, companyId }: WorkItemRecord) =>
  db.cards.by('company', companyId).find(({ workItemId }) => workItemId === id)

export const cardsOn = ({ db }: App, board: BoardRecord) =>
  db.cards.by('company', board.companyId).filter(({ boardId }) => boardId === board.id)

export function endOfColumn(app: App, board: BoardRecord, columnId: string) {
  const positions = cardsOn(app, board).flatMap((card) => (card.columnId === columnId ? card.position : []))
  return { columnId, position: Math.max(0, ...positions) + POSITION_STEP }
}

/** Midpoints halve the gap with every move, until numbers can no longer tell two cards apart. */
export function spreadIfCrowded(app: App, board: BoardRecord, columnId: string): void {
  const cards = cardsOn(app, board)
    .filter((card) => card.columnId === columnId)
    .sort((a, b) => a.position - b.position)
  if (!cards.some(({ position }, index) => position - (cards[index - 1]?.position ?? -Infinity) < SMALLEST_GAP)) return
  for (const [index, card] of cards.entries()) app.db.cards.update(card, { position: (index + 1) * POSITION_STEP })
}

export function addCard(app: App, board: BoardRecord, item: WorkItemRecord, columnId?: string | null): CardRecord {
  const { id: workItemId, companyId, title, description, ownerId: assigneeId, createdBy, createdAt, updatedAt } = item
  const { columns } = board
  const column = columnId
    ? columns.find(({ id }) => id === columnId)
    : (columns.find(({ kind }) => kind === 'todo') ?? columns[0])
  const place = { boardId: board.id, ...endOfColumn(app, board, found(column, 'Column').id) }
  const made = { companyId, createdBy, createdAt, updatedAt, dueOn: null, mentions: [], comments: [] }
  return app.db.cards.put({ id: newId('card-'), workItemId, title, description, assigneeId, ...place, ...made })
}

/** To the first column of that kind, unless it stands in one already. */
export function moveToKind(app: App, card: CardRecord | undefined, kind: ColumnKind): void {
  const board = app.db.boards.get(card?.boardId)
  if (!card || !board) return
  const columns = board.columns.filter((column) => column.kind === kind)
  const target = columns.some(({ id }) => id === card.columnId) ? undefined : columns[0]
  app.db.cards.update(card, { ...(target && endOfColumn(app, board, target.id)), updatedAt: now() })
}

export function addComment({ db }: App, card: CardRecord | undefined, authorId: string, body: string): void {
  if (!card) return
  const comment = { id: newId('comment-'), authorId, body, createdAt: now() }
  db.cards.update(card, { comments: [...card.comments, comment], updatedAt: now() })
}
