import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect } from 'vitest'
import type { CompanyConnection } from '@/core/api/inbox/connections'
import { JOURNAL } from '../store/data-folder'
import { type Caller, connections, employees } from '../testing'
import { test } from '../testing/fixture'

const listed = async (caller: Caller, id: string) =>
  (await caller.get<{ connections: CompanyConnection[] }>('/kovra/connections')).connections.find(
    (each) => each.id === id,
  )

test('a test passes or fails by the credential, which is neither stored nor judged before', async ({
  server,
  admin,
}) => {
  const kiln = `/kovra/connections/${connections.onComputer}`
  for (const [value, status] of [
    ['wrong-typed-key', 'error'],
    ['typed-key', 'ready'],
  ]) {
    await admin.put(`${kiln}/credential`, { kind: 'private_key', value })
    expect(await listed(admin, connections.onComputer)).toMatchObject({ status: 'ready', lastProbeResult: null })
    expect(await admin.post(`${kiln}/probe`)).toMatchObject({ connection: { status } })
  }
  expect(readFileSync(join(server.dataDir, JOURNAL), 'utf8')).not.toContain('typed-key')

  await admin.delete(`${kiln}/credential`)
  await expect(admin.post(`${kiln}/probe`)).rejects.toMatchObject({ code: 'no_credential' })
})

test('a former shared account goes to one bound employee who has none, and closes the request for it', async ({
  server,
  admin,
}) => {
  const { connections: table } = server.app.db
  server.write(() => table.update({ id: connections.perEmployee }, { shared: table.get(connections.shared)?.shared }))
  const handOver = ({ id }: { id: string }) =>
    admin.post(`/kovra/connections/${connections.perEmployee}/credential/hand-over`, { agentId: id })

  await expect(handOver(employees.writer)).rejects.toMatchObject({ status: 404 })
  await expect(handOver(employees.bookkeeper)).rejects.toMatchObject({ status: 409 })
  await handOver(employees.gated)
  expect(await listed(admin, connections.perEmployee)).toMatchObject({
    credential: null,
    accounts: [{ status: 'ready' }, { agentId: employees.gated.id, status: 'ready' }],
  })
  expect(await admin.get('/kovra/handoff')).toEqual({ requests: [] })
})
