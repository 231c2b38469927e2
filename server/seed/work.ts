import type { WorkItemStatus } from '@/core/api/work/work-items'
import { columnKindOf } from '@/core/rules/work/work-items'
import type { App } from '../app'
import { blankWorkItem } from '../work/work-items'
import { at, type Moment } from './moment'

const columnTitles = { todo: 'Todo', doing: 'Doing', done: 'Done' } as const

export type Card = [
  id: string,
  title: string,
  assigneeId: string,
  status: WorkItemStatus,
  updated: Moment,
  comment?: string,
  /** Without one, whoever has the card. */
  commenterId?: string,
]

export interface Work {
  projects: [id: string, name: string, color: string, description: string, status?: 'archived'][]
  boards: { id: string; title: string; description: string; projectId: string; cards: Card[] }[]
  documents: [
    id: string,
    title: string,
    authorId: string,
    projectId: string | null,
    created: Moment,
    updated?: Moment,
  ][]
}

function addBoard(
  { db }: App,
  companyId: string,
  createdBy: string,
  { cards, ...board }: Work['boards'][number],
): void {
  const made = { companyId, createdBy, createdAt: at('17d 9:00') }
  const columns = (['todo', 'doing', 'done'] as const).map((kind, position) => ({
    id: `${board.id}-${kind}`,
    title: columnTitles[kind],
    kind,
    position,
  }))
  db.boards.put({ ...board, ...made, columns, updatedAt: at(cards[0]?.[4] ?? '17d 9:00') })
  for (const [position, card] of cards.entries()) {
    const [id, title, assigneeId, status, updated, comment, commenterId = assigneeId] = card
    const updatedAt = at(updated)
    const place = { boardId: board.id, columnId: `${board.id}-${columnKindOf(status) ?? 'doing'}`, position }
    const comments = comment
      ? [{ id: `${id}-comment`, authorId: commenterId, body: comment, createdAt: updatedAt }]
      : []
    const item = db.workItems.put({
      ...blankWorkItem(),
      ...made,
      id: id.replace('card-', 'wi-'),
      title,
      status,
      ownerId: assigneeId,
      projectId: board.projectId,
      question:
        status === 'waiting_input' && comment
          ? { text: comment, askedBy: commenterId, askedAt: updatedAt, answerVia: 'card' }
          : null,
      updatedAt,
      endedAt: status === 'completed' ? updatedAt : null,
    })
    const blank = { description: null, dueOn: null, mentions: [] }
    db.cards.put({ id, title, assigneeId, workItemId: item.id, comments, updatedAt, ...made, ...place, ...blank })
  }
}

export function addWork(app: App, companyId: string, ownerId: string, work: Work): void {
  const { db } = app
  for (const [id, name, color, description, status = 'active'] of work.projects) {
    db.projects.put({
      id,
      companyId,
      name,
      color,
      description,
      status,
      members: [],
      restricted: false,
      createdAt: at('90d 9:00'),
    })
  }
  for (const board of work.boards) addBoard(app, companyId, ownerId, board)
  for (const [id, title, createdBy, projectId, created, updated = created] of work.documents) {
    db.documents.put({
      id,
      companyId,
      title,
      projectId,
      createdBy,
      updatedBy: createdBy,
      createdAt: at(created),
      updatedAt: at(updated),
    })
  }
}
