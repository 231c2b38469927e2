import { expect, test } from 'vitest'
import { useBoards } from './boards'
import { useCalendar } from './calendar'
import { useComputers } from './computers'
import { useDevtools } from './devtools'
import { useDocuments } from './documents'
import { useFeatures } from './features'
import { holdRequests, switchCompany } from './held-server.fixture'

const server = holdRequests()

const record = { id: 'x', startAt: '', cards: [], columns: [] }
const boards = useBoards.getState()
const documents = useDocuments.getState()
const calendar = useCalendar.getState()

test.each([
  ['GET /computers', useComputers, useComputers.getState().load, [record]],
  ['GET /kovra/features', useFeatures, useFeatures.getState().load, { flags: { kovra_phone: true } }],
  ['GET /devtools/capabilities', useDevtools, useDevtools.getState().load, { enabled: true }],
  ['GET /calendar/events', useCalendar, calendar.load, { events: [record] }],
  ['GET /calendar/events/x', useCalendar, () => calendar.loadEvent('x'), { event: record }],
  ['PATCH /calendar/events/x', useCalendar, () => calendar.update('x', {}), { event: record }],
  ['GET /documents', useDocuments, documents.load, { documents: [record] }],
  ['POST /documents', useDocuments, () => documents.create(), record],
  ['GET /boards', useBoards, boards.loadList, [record]],
  ['POST /boards', useBoards, () => boards.createBoard('Plan'), record],
  ['GET /boards/x', useBoards, () => boards.loadBoard('x'), record],
  ['GET /cards/x', useBoards, () => boards.loadCard('x'), { board: record, card: record }],
  ['GET /boards/x/cards/y/comments', useBoards, () => boards.loadComments('x', 'y'), [record]],
])('what %s answers after a change of company leaves no trace', async (line, store, start, answer) => {
  const untouched = store.getState()
  void start().catch(() => {})
  const request = await server.take(line)
  await switchCompany()
  await request.answer(answer)
  expect(store.getState()).toEqual(untouched)
  expect(server.waiting()).toEqual([])
})

test('the newest load decides and owns the flag; whoever awaited an older one finds its result', async () => {
  const seenByFirst = boards.loadList().then(() => useBoards.getState().list)
  void boards.loadList()
  void boards.loadList()
  const first = await server.take('GET /boards')
  const second = await server.take('GET /boards')

  await first.answer([{ id: 'oldest' }])
  expect(useBoards.getState()).toMatchObject({ list: [], loadingList: true })
  await server.answer('GET /boards', [{ id: 'newest' }])
  await second.answer({}, 500)
  expect(useBoards.getState()).toMatchObject({ list: [{ id: 'newest' }], loadingList: false })
  expect(await seenByFirst).toEqual([{ id: 'newest' }])
})
