import { expect, test, vi } from 'vitest'
import { onComputerPaired, startComputersSync, useComputers } from './computers'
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

test('only one more computer of the company means a pairing: not its first list, nor a cloud computer', async () => {
  const paired = vi.fn()
  const stop = onComputerPaired(paired)
  const [mac, cloud, rack] = [
    { id: 'mac', kind: 'local' },
    { id: 'sky', kind: 'cloud' },
    { id: 'rack', kind: 'vps' },
  ]
  void useComputers.getState().load()
  await server.answer(LIST, [mac])
  void useComputers.getState().refresh()
  await server.answer(LIST, [mac, cloud])
  expect(paired).not.toHaveBeenCalled()
  void useComputers.getState().refresh()
  await server.answer(LIST, [mac, cloud, rack])
  expect(paired).toHaveBeenCalledOnce()
  stop()
})
