import type { CardComment } from '@/core/api/work/boards'
import { isDay } from '@/core/rules/billing/beijing-days'
import { mentionedIds } from '@/core/rules/work/card-text'
import { columnKindOf, WORK_ITEM_DESCRIPTION_MAX, WORK_ITEM_TITLE_MAX } from '@/core/rules/work/work-items'
import { requireAddressable } from '../company/access'
import { participantsFor } from '../company/participants'
import { maySeeCard, recordInSight } from '../company/project-access'
import { createOnce } from '../http/once'
import { forbidden, found, invalid } from '../http/refusal'
import { type Call, inCompany } from '../http/route'
import { newId } from '../ids'
import { now } from '../time'
import { announceBoard, columnOf, writableBoard } from './boards'
import { addComment, endOfColumn, spreadIfCrowded } from './cards'
import { requestStatus } from './control'
import { takeAnswer } from './questions'
import type { BoardRecord, CardRecord } from './records'
import { wake } from './work-items'

const STATUS_OF_COLUMN = { todo: 'ready', doing: 'running', done: 'completed' } as const

function namedCard(call: Call, board: BoardRecord): CardRecord {
  const card = call.db.cards.get(call.param('cardId'))
  return found(card?.boardId === board.id && maySeeCard(call, card) && card, 'Card')
}

const mentionsIn = (call: Call, { title, description }: Pick<CardRecord, 'title' | 'description'>) =>
  mentionedIds(`${title}\n${description ?? ''}`, participantsFor(call, call.member))

/** A column of another kind asks the card's work item for that status, which may refuse. */
function move(call: Call, board: BoardRecord, card: CardRecord): void {
  const { id: columnId, kind } = columnOf(board, call.body.text('columnId'))
  const position = call.body.optionalNumber('position', -1e15, 1e15) ?? endOfColumn(call, board, columnId).position
  call.db.cards.update(card, { columnId, position })
  spreadIfCrowded(call, board, columnId)
  const item = call.db.workItems.get(card.workItemId)
  if (item && kind && columnId !== card.columnId && kind !== columnKindOf(item.status))
    requestStatus(call, item, STATUS_OF_COLUMN[kind])
}

function assign(call: Call, card: CardRecord): void {
  const assigneeId = call.body.optionalText('assigneeId')
  if (assigneeId === card.assigneeId) return
  if (assigneeId) requireAddressable(call, assigneeId)
  call.db.cards.update(card, { assigneeId })
  const item = call.db.workItems.get(card.workItemId)
  if (item && call.db.employees.get(assigneeId)) wake(call, item, ['queued', 'ready'])
}

function updateCard(call: Call): void {
  const { body } = call
  const board = writableBoard(call)
  const card = namedCard(call, board)
  const sent = (name: string) => name in body.fields
  const text = {
    title: sent('title') ? body.text('title', WORK_ITEM_TITLE_MAX) : card.title,
    description: sent('description') ? body.optionalText('description', WORK_ITEM_DESCRIPTION_MAX) : card.description,
  }
  const dueOn = sent('dueOn') ? body.optionalText('dueOn') : card.dueOn
  if (dueOn && !isDay(dueOn)) throw invalid('dueOn must be a day')
  call.db.cards.update(card, { ...text, dueOn, mentions: mentionsIn(call, text), updatedAt: now() })
  if (sent('assigneeId')) assign(call, card)
  if (sent('columnId')) move(call, board, card)
  announceBoard(call, board, 'card.updated', card.id)
}

export const cardRoutes = [
  inCompany('POST /boards/:id/cards', (call) => {
    const board = writableBoard(call)
    const text = { title: call.body.text('title', WORK_ITEM_TITLE_MAX), description: null }
    const { id } = createOnce(call, 'Card', call.db.cards, () =>
      call.db.cards.put({
        id: newId('card-'),
        companyId: board.companyId,
        boardId: board.id,
        ...endOfColumn(call, board, columnOf(board, call.body.text('columnId')).id),
        ...text,
        mentions: mentionsIn(call, text),
        assigneeId: null,
        dueOn: null,
        workItemId: null,
        comments: [],
        createdBy: call.user.id,
        createdAt: now(),
        updatedAt: now(),
      }),
    )
    announceBoard(call, board, 'card.created', id)
    return { id }
  }),
  inCompany('PATCH /boards/:id/cards/:cardId', updateCard),
  inCompany('DELETE /boards/:id/cards/:cardId', (call) => {
    const board = writableBoard(call)
    const card = namedCard(call, board)
    call.db.cards.remove(card)
    announceBoard(call, board, 'card.deleted', card.id)
  }),
  inCompany(
    'GET /boards/:id/cards/:cardId/comments',
    (call): CardComment[] => namedCard(call, recordInSight(call, call.db.boards, 'Board')).comments,
  ),
  inCompany('POST /boards/:id/cards/:cardId/comments', (call) => {
    const board = writableBoard(call)
    const card = namedCard(call, board)
    createOnce(call, 'Comment', call.db.cards, () => {
      addComment(call, card, call.user.id, call.body.text('body', WORK_ITEM_DESCRIPTION_MAX))
      const item = call.db.workItems.get(card.workItemId)
      if (item) takeAnswer(call, item)
      announceBoard(call, board, 'comment.created', card.id)
      return card
    })
  }),
  inCompany('DELETE /boards/:id/cards/:cardId/comments/:commentId', (call) => {
    const board = writableBoard(call)
    const card = namedCard(call, board)
    const comment = found(
      card.comments.find(({ id }) => id === call.param('commentId')),
      'Comment',
    )
    if (comment.authorId !== call.user.id) throw forbidden('Only its author deletes a comment')
    call.db.cards.update(card, { comments: card.comments.filter((each) => each !== comment) })
    announceBoard(call, board, 'comment.deleted', card.id)
  }),
]
