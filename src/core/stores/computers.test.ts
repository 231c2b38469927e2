import { expect, test } from 'vitest'
import { startComputersSync, useComputers } from './computers'
import { holdRequests } from './held-server.fixture'

const server = holdRequests()
const LIST = 'GET /computers'
const tell = (computerId: string, status: string) => server.emit({ type: 'computers.status', computerId, status })

test.each([
  ['mac', 'offline', []],
  ['mac', 'online', [LIST]],
  ['new', 'offline', [LIST]],
])('%s going %s asks for %j', async (id, status, asked) => {
  startComputersSync()
  await server.answer(LIST, [{ id: 'mac', status: 'busy' }])
  await tell(id, status)
  expect(server.waiting()).toEqual(asked)
  expect(useComputers.getState().byId.mac?.status).toBe(asked.length ? 'busy' : status)
})

test('an answer older than a status event does not undo it', async () => {
  startComputersSync()
  await server.answer(LIST, [{ id: 'mac', status: 'busy' }])
  await tell('mac', 'online')
  const older = await server.take(LIST)
  await tell('mac', 'offline')
  await server.answer(LIST, [{ id: 'mac', status: 'offline' }])
  await older.answer([{ id: 'mac', status: 'online' }])
  expect(useComputers.getState().byId.mac?.status).toBe('offline')
})
