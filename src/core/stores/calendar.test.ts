import { expect, test } from 'vitest'
import { useCalendar } from './calendar'
import { holdRequests } from './held-server.fixture'

const server = holdRequests()
const LIST = 'GET /calendar/events'
const { load, loadEvent } = useCalendar.getState()
const ids = () => useCalendar.getState().events.map(({ id }) => id)
const tell = (kind: string, eventId: string) => server.emit({ type: 'calendar.changed', kind, eventId })
const event = (id: string, startAt: string) => ({ id, startAt })

test('events keep a loaded calendar in order, and a late fetch revives nothing', async () => {
  await tell('event.created', 'x')
  expect(server.waiting()).toEqual([])
  void load()
  await server.answer(LIST, { events: [event('b', '2'), event('a', '1'), event('c', '2')] })

  await tell('event.updated', 'a')
  await server.answer(`${LIST}/a`, { event: event('a', '3') })
  expect(ids()).toEqual(['b', 'c', 'a'])

  await tell('event.updated', 'b')
  await tell('event.deleted', 'b')
  await server.answer(`${LIST}/b`, { event: event('b', '2') })
  await tell('event.updated', 'c')
  await server.answer(`${LIST}/c`, {}, 404)
  expect(ids()).toEqual(['a'])
})

test('a change during the first load is not missed', async () => {
  void load()
  await tell('event.created', 'a')
  await server.answer(LIST, { events: [] })
  await server.answer(LIST, { events: [event('a', '1')] })
  expect(useCalendar.getState()).toMatchObject({ events: [{ id: 'a' }], loading: false, loaded: true })
})

test.each([
  ['a', { id: 'a' }, null],
  ['missing', { status: 404 }, 'gone (404)'],
])('the event %s is looked for in the list when its own request fails', async (id, outcome, error) => {
  const result = loadEvent(id).catch((failure) => failure)
  await server.answer(`${LIST}/${id}`, { error: 'gone' }, 404)
  await server.answer(LIST, { events: [event('a', '1')] })
  expect(await result).toMatchObject(outcome)
  expect(useCalendar.getState()).toMatchObject({ loadingEventId: null, error })
})
