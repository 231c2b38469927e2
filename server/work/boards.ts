import type { Board, BoardCard, BoardSnapshot, BoardSummary, CardLookup } from '@/core/api/work/boards'
import type { WorkRow } from '@/core/api/work/work-items'
import { BOARD_TITLE_MAX, COLUMN_KINDS, canEditBoardStructure } from '@/core/rules/work/boards'
import { boardStatusOf } from '@/core/rules/work/work-items'
import type { App } from '../app'
import { personOf } from '../company/participants'
import { maySeeCard, maySeeProject, projectAudience, recordInSight } from '../company/project-access'
import { createOnce } from '../http/once'
import { found, refused } from '../http/refusal'
import { type Call, inCompany, recordOf } from '../http/route'
import { newId } from '../ids'
import { isProjectArchived, requireActiveProject } from '../messaging/access'
import { newestFirst, now } from '../time'
import { cardsOn, endOfColumn } from './cards'
import type { BoardRecord, CardRecord } from './records'

export const boardsOf = (call: Call) =>
  call.db.boards.by('company', call.company.id).filter(({ projectId }) => maySeeProject(call, projectId))

export const activeBoardsOf = (call: Call) =>
  boardsOf(call).filter(({ projectId }) => !isProjectArchived(call, projectId))

export const cardsInSight = (call: Call, board: BoardRecord) =>
  cardsOn(call, board).filter((card) => maySeeCard(call, card))

/** The cards of these boards as lists of work show them, newest change first. */
export function workOn(call: Call, boards: readonly BoardRecord[]): WorkRow[] {
  const rows = boards.flatMap((board) => {
    const project = call.db.projects.get(board.projectId)
    return cardsInSight(call, board).map(({ id, title, columnId, assigneeId, workItemId, updatedAt }): WorkRow => {
      const workItemStatus = call.db.workItems.get(workItemId)?.status ?? null
      return {
        boardId: board.id,
        boardTitle: board.title,
        cardId: id,
        title,
        project: project ? { name: project.name, color: project.color } : null,
        assignee: personOf(call, board.companyId, assigneeId) ?? null,
        status: boardStatusOf(board.columns, columnId, workItemStatus),
        workItemStatus,
        updatedAt,
      }
    })
  })
  return newestFirst(rows, (row) => row.updatedAt)
}

function toBoard({ db }: App, { companyId: _, projectId, ...board }: BoardRecord) {
  const project = db.projects.get(projectId)
  return { ...board, projectName: project?.name ?? null, projectStatus: project?.status ?? null }
}

function toCard({ db }: App, { companyId: _, comments, ...card }: CardRecord): BoardCard {
  return { ...card, commentCount: comments.length, workItemStatus: db.workItems.get(card.workItemId)?.status ?? null }
}

export function announceBoard(app: App, board: BoardRecord, kind: string, cardId?: string): void {
  app.hub.emit(projectAudience(app, board), { type: 'board.changed', kind, boardId: board.id, cardId })
}

export function writableBoard(call: Call, id?: string): BoardRecord {
  const board = recordInSight(call, call.db.boards, 'Board', id)
  requireActiveProject(call, board.projectId)
  return board
}

export const columnOf = (board: BoardRecord, columnId: string) =>
  found(
    board.columns.find(({ id }) => id === columnId),
    'Column',
  )

function ownBoard(call: Call): BoardRecord {
  const board = writableBoard(call)
  if (!canEditBoardStructure(call.member.role, call.user.id, board.createdBy)) throw refused('author_or_manager_only')
  return board
}

function change(call: Call, board: BoardRecord, changes: Partial<BoardRecord>): void {
  announceBoard(call, call.db.boards.update(board, { ...changes, updatedAt: now() }), 'board.updated')
}

const FIRST_COLUMNS = { todo: 'Todo', doing: 'Doing', done: 'Done' } as const

function createBoard(call: Call): BoardRecord {
  const { body, company, user } = call
  const board = call.db.boards.put({
    id: newId('board-'),
    companyId: company.id,
    title: body.text('title', BOARD_TITLE_MAX),
    description: body.optionalText('description'),
    projectId: null,
    columns: COLUMN_KINDS.map((kind, position) => ({ id: newId('col-'), title: FIRST_COLUMNS[kind], kind, position })),
    createdBy: user.id,
    createdAt: now(),
    updatedAt: now(),
  })
  announceBoard(call, board, 'board.created')
  return board
}

export const boardRoutes = [
  inCompany('GET /boards', (call): BoardSummary[] =>
    (call.query('includeArchived') === '1' ? boardsOf(call) : activeBoardsOf(call)).map((board) =>
      toBoard(call, board),
    ),
  ),
  inCompany('GET /boards/:id', (call): BoardSnapshot => {
    const board = recordInSight(call, call.db.boards, 'Board')
    return { ...toBoard(call, board), cards: cardsInSight(call, board).map((card) => toCard(call, card)) }
  }),
  inCompany('GET /cards/:id', (call): CardLookup => {
    const card = recordOf(call, call.db.cards, 'Card')
    const board = found(maySeeCard(call, card) && call.db.boards.get(card.boardId), 'Card')
    return { board: toBoard(call, board), column: columnOf(board, card.columnId), card: toCard(call, card) }
  }),
  inCompany('POST /boards', (call): Board => {
    const board = createOnce(call, 'Board', call.db.boards, () => createBoard(call))
    return toBoard(call, board)
  }),
  inCompany('PATCH /boards/:id', (call) =>
    change(call, ownBoard(call), { title: call.body.text('title', BOARD_TITLE_MAX) }),
  ),
  inCompany('DELETE /boards/:id', (call) => {
    const board = ownBoard(call)
    const cards = cardsOn(call, board)
    if (!cards.every((card) => maySeeCard(call, card))) throw refused('hidden_cards')
    call.db.cards.remove(cards)
    call.db.boards.remove(board)
    announceBoard(call, board, 'board.deleted')
  }),
  inCompany('POST /boards/:id/columns', (call) => {
    const board = ownBoard(call)
    const columns = { get: (id: string) => board.columns.find((each) => each.id === id) }
    createOnce(call, 'Column', columns, () => {
      const position = (board.columns.at(-1)?.position ?? -1) + 1
      const column = { id: newId('col-'), title: call.body.text('title', BOARD_TITLE_MAX), kind: null, position }
      change(call, board, { columns: [...board.columns, column] })
      return column
    })
  }),
  inCompany('PATCH /boards/:id/columns/:columnId', (call) => {
    const board = ownBoard(call)
    const column = columnOf(board, call.param('columnId'))
    const changes =
      'kind' in call.body.fields
        ? { kind: call.body.oneOf('kind', [...COLUMN_KINDS, null]) }
        : { title: call.body.text('title', BOARD_TITLE_MAX) }
    change(call, board, { columns: board.columns.map((each) => (each === column ? { ...column, ...changes } : each)) })
  }),
  inCompany('DELETE /boards/:id/columns/:columnId', (call) => {
    const board = ownBoard(call)
    const column = columnOf(board, call.param('columnId'))
    const columns = board.columns.filter((each) => each !== column)
    const cards = cardsOn(call, board).filter(({ columnId }) => columnId === column.id)
    const inSight = cards.filter((card) => maySeeCard(call, card))
    call.db.cards.remove(inSight)
    // Nobody agreed to lose a card that they can't see, so it moves on.
    const next = columns.find(({ kind }) => kind === column.kind) ?? columns[0]
    for (const card of cards.filter((each) => !inSight.includes(each))) {
      if (!next) throw refused('hidden_cards')
      call.db.cards.update(card, endOfColumn(call, board, next.id))
    }
    change(call, board, { columns })
  }),
]
