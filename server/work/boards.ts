import type { BoardCard, BoardSnapshot, BoardSummary, CardLookup } from '@/core/api/work/boards'
import type { WorkRow } from '@/core/api/work/work-items'
import type { App } from '../app'
import { personOf } from '../company/participants'
import { maySeeProject, recordInSight } from '../company/project-access'
import { found } from '../http/refusal'
import { type Call, inCompany, recordOf } from '../http/route'
import { isProjectArchived } from '../messaging/access'
import { newestFirst } from '../time'
import { cardsOn } from './cards'
import type { BoardRecord, CardRecord } from './records'

export const boardsOf = (call: Call) =>
  call.db.boards.by('company', call.company.id).filter(({ projectId }) => maySeeProject(call, projectId))

export const activeBoardsOf = (call: Call) =>
  boardsOf(call).filter(({ projectId }) => !isProjectArchived(call, projectId))

/** The cards of these boards as lists of work show them, newest change first. */
export function workOn(app: App, boards: readonly BoardRecord[]): WorkRow[] {
  const rows = boards.flatMap((board) => {
    const project = app.db.projects.get(board.projectId)
    return cardsOn(app, board).map(
      ({ id, title, columnId, assigneeId, workItemId, updatedAt }): WorkRow => ({
        boardId: board.id,
        boardTitle: board.title,
        cardId: id,
        title,
        project: project ? { name: project.name, color: project.color } : null,
        assignee: personOf(app, board.companyId, assigneeId) ?? null,
        status: board.columns.find((column) => column.id === columnId)?.kind ?? 'unclassified',
        workItemStatus: app.db.workItems.get(workItemId)?.status ?? null,
        updatedAt,
      }),
    )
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

/** Only what chips and cards in messages read. */
export const boardRoutes = [
  inCompany('GET /boards', (call): BoardSummary[] =>
    (call.query('includeArchived') === '1' ? boardsOf(call) : activeBoardsOf(call)).map((board) =>
      toBoard(call, board),
    ),
  ),
  inCompany('GET /boards/:id', (call): BoardSnapshot => {
    const board = recordInSight(call, call.db.boards, 'Board')
    return { ...toBoard(call, board), cards: cardsOn(call, board).map((card) => toCard(call, card)) }
  }),
  inCompany('GET /cards/:id', (call): CardLookup => {
    const card = recordOf(call, call.db.cards, 'Card')
    const board = found(
      boardsOf(call).find(({ id }) => id === card.boardId),
      'Card',
    )
    const column = found(
      board.columns.find(({ id }) => id === card.columnId),
      'Column',
    )
    return { board: toBoard(call, board), column, card: toCard(call, card) }
  }),
]
