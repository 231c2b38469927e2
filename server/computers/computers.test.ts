import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, vi } from 'vitest'
import type { ApiComputer, PairingCode } from '@/core/api/computers/computers'
import type { RuntimeKey } from '@/core/api/computers/runtime'
import { RUNTIME_REPORT_MS } from '@/core/rules/computers/pairing'
import { found } from '../http/refusal'
import { hashOf } from '../ids'
import { companies, computers, type SignedIn, type TestServer } from '../testing'
import { test } from '../testing/fixture'
import { now } from '../time'
import { revokeComputer, setComputerStatus } from './computers'
import { issuePairing, redeemPairing } from './pairing'
import type { ComputerReport } from './records'

const report: ComputerReport = {
  name: 'shop-pc',
  os: 'linux',
  engines: [{ id: 'tvh' }],
  daemonVersion: '1.0.9',
  supervised: false,
}
const redeem = (server: TestServer, code: string) => server.write(() => redeemPairing(server.app, code, report))
const listed = async (caller: SignedIn, id: string) =>
  (await caller.get<ApiComputer[]>('/computers')).find((each) => each.id === id)

test('a code pairs one computer, whose company hears of it and of its status', async ({ server, owner, stranger }) => {
  const ear = await owner.listen()
  const { code } = await owner.post<PairingCode>('/computers', {})
  expect(code).toMatch(/^KV(-\w{4}){3}$/)
  const computer = redeem(server, ` ${code.toLowerCase()}\n`)
  expect(() => redeem(server, code)).toThrow('wrong, used or has expired')
  expect(await listed(owner, computer.id)).toMatchObject({
    name: 'shop-pc',
    kind: 'local',
    status: 'online',
    daemon_outdated: true,
  })
  expect(await listed(stranger, computer.id)).toBeUndefined()
  expect(server.app.db.audit.all().at(-1)).toMatchObject({ kind: 'computer_paired', actorId: 'lin' })
  expect(readFileSync(join(server.dataDir, 'records.jsonl'), 'utf8')).not.toContain(code)

  for (const status of ['online', 'offline'] as const)
    server.write(() => setComputerStatus(server.app, computer, status))
  expect(await listed(owner, computer.id)).toMatchObject({ status: 'offline' })
  await expect
    .poll(async () => (await ear.heard('computers.status')).map(({ status }) => status))
    .toEqual(['online', 'offline'])
})

test('a repair brings the same computer back; its code dies in time, and with the computer', async ({
  server,
  owner,
}) => {
  const { app } = server
  const repair = (computerId: string, companyId: string = companies.songjian) =>
    server.write(() => issuePairing(app, companyId, { type: 'repair', computerId })).code
  expect(() => repair(computers.cloud)).toThrow('not re-pairable')
  expect(() => repair(computers.offline, companies.harbor)).toThrow('not re-pairable')
  expect(redeem(server, repair(computers.offline))).toMatchObject({
    id: computers.offline,
    name: '摄影棚电脑',
    status: 'online',
  })

  const [late, orphaned] = [repair(computers.kiln), repair(computers.offline)]
  const studio = found(app.db.computers.get(computers.offline), 'Computer')
  server.write(() => {
    app.db.pairings.update({ id: hashOf(late) }, { expiresAt: now() })
    revokeComputer(app, studio)
    setComputerStatus(app, studio, 'online')
  })
  for (const code of [late, orphaned]) expect(() => redeem(server, code)).toThrow('wrong, used or has expired')
  expect(await listed(owner, studio.id)).toBeUndefined()
  expect(app.db.computers.get(studio.id)?.status).toBe('offline')
})

test('a runtime reports with its key, until it falls silent or its computer is removed', async ({ server, owner }) => {
  const { code } = await owner.post<PairingCode>('/computers', {})
  const after = vi.spyOn(server.app.timers, 'after')
  const key = await server.anonymous.post<RuntimeKey>('/runtime/pair', {
    code,
    name: 'shop-pc',
    os: 'linux',
    supervised: false,
  })
  const reports = async (more?: object) =>
    (await server.anonymous.request('POST', '/runtime/report', { ...key, running: true, ...more })).status
  const status = async () => (await listed(owner, key.computerId))?.status
  expect([await reports({ key: 'guess' }), await reports({ computerId: computers.desk }), await reports()]).toEqual([
    403, 403, 200,
  ])
  expect(readFileSync(join(server.dataDir, 'records.jsonl'), 'utf8')).not.toContain(key.key)

  const [outrun, newest] = after.mock.calls.filter(([ms]) => ms === 3 * RUNTIME_REPORT_MS).map(([, silence]) => silence)
  outrun?.()
  expect(await status()).toBe('online')
  newest?.()
  expect(await status()).toBe('offline')

  await server.restart()
  expect([await reports(), await status()]).toEqual([200, 'online'])
  await owner.request('DELETE', `/computers/${key.computerId}`)
  expect(await reports()).toBe(403)
})
