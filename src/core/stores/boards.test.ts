import { beforeEach, expect, test } from 'vitest'
import { translate } from '../i18n'
import { useBoards } from './boards'
import { holdRequests } from './held-server.fixture'
import { useStatusToast } from './status-toast'

const server = holdRequests()
const boards = useBoards.getState()
const BOARD = 'GET /boards/b'
const MOVE = 'PATCH /boards/b/cards/x'

const snapshot = (changesOfX = {}) => ({
  id: 'b',
  columns: [{ id: 'todo' }, { id: 'doing' }, { id: 'done' }],
  cards: [
    { id: 'x', columnId: 'todo', position: 500, commentCount: 0, ...changesOfX },
    { id: 'z', columnId: 'doing', position: 2000 },
    { id: 'y', columnId: 'doing', position: 1000 },
  ],
})
const cardX = () => useBoards.getState().snapshots.b?.cards.find(({ id }) => id === 'x')
const tell = (kind: string, cardId?: string) => server.emit({ type: 'board.changed', kind, boardId: 'b', cardId })

beforeEach(() => {
  boards.selectBoard('b')
  return server.answer(BOARD, snapshot())
})

test.each([
  ['done', 0, 1000],
  ['todo', 1, 1000],
  ['doing', -1, 0],
  ['doing', 1, 1500],
  ['doing', 9, 3000],
])('a card dropped into %s at %i gets the position %i', async (columnId, index, position) => {
  void boards.moveCardOptimistic('b', 'x', columnId, index)
  expect(cardX()).toMatchObject({ columnId, position })
  expect((await server.take(MOVE)).body).toEqual({ columnId, position })
})

test('a refresh leaves a pending move alone; a refusal takes it back and says why', async () => {
  void boards.moveCardOptimistic('b', 'x', 'done', 0)
  await tell('card.updated', 'y')
  await server.answer(BOARD, snapshot())
  expect(cardX()?.columnId).toBe('done')

  await server.answer(MOVE, { code: 'work_item_terminal' }, 409)
  await server.answer(BOARD, {}, 503)
  expect(cardX()?.columnId).toBe('todo')
  expect(useStatusToast.getState().text).toBe(translate('wi.cardMoveRefused') + translate('wi.err.work_item_terminal'))
})

test('a card looked up right after its event is the changed one', async () => {
  await boards.loadCard('x')
  await tell('card.updated', 'x')
  const lookup = boards.loadCard('x')
  await server.answer(BOARD, snapshot({ title: 'New' }))
  expect((await lookup).card.title).toBe('New')
})

test('a card that the server cannot find by id is searched board by board', async () => {
  const lookup = boards.loadCard('far')
  await server.answer('GET /cards/far', {}, 404)
  await server.answer('GET /boards', [{ id: 'b' }, { id: 'c' }, { id: 'never' }])
  await server.answer('GET /boards/c', { ...snapshot({ id: 'far' }), id: 'c' })
  expect((await lookup).board.id).toBe('c')
  expect(server.waiting()).toEqual([])
})

test('a comment counts once, though its event comes before its answer', async () => {
  void boards.addComment('b', 'x', 'Hello')
  await tell('comment.created', 'x')
  await server.answer(BOARD, snapshot({ commentCount: 1 }))
  await server.answer('POST /boards/b/cards/x/comments', {})
  await server.answer('GET /boards/b/cards/x/comments', [{ id: 'one' }])
  expect(cardX()?.commentCount).toBe(1)
})

test('a board that a colleague deletes stays until another one is selected', async () => {
  await tell('board.deleted')
  await server.answer('GET /boards', [{ id: 'left' }])
  await server.answer(BOARD, {}, 404)
  expect(useBoards.getState()).toMatchObject({ selectedId: 'b', snapshots: { b: { id: 'b' } }, list: [{ id: 'left' }] })
})

test('a refresh that is older than a finished move does not take the card back', async () => {
  const moving = boards.moveCardOptimistic('b', 'x', 'done', 0)
  await tell('card.updated', 'y')
  await server.answer(MOVE, {})
  await moving
  await server.answer(BOARD, snapshot())
  expect(cardX()?.columnId).toBe('done')
})

test('a comment is posted even if the comments cannot be read afterwards', async () => {
  const posting = boards.addComment('b', 'x', 'Hello')
  await server.answer('POST /boards/b/cards/x/comments', {})
  await server.answer('GET /boards/b/cards/x/comments', {}, 503)
  await expect(posting).resolves.toBeUndefined()
})

test('an event that names no board loads the list, and nothing in its place', async () => {
  await server.emit({ type: 'board.changed', kind: 'board.updated', boardId: '' })
  await server.answer('GET /boards', [{ id: 'left' }])
  expect(useBoards.getState().list).toEqual([{ id: 'left' }])
  expect(server.waiting()).toEqual([])
})
