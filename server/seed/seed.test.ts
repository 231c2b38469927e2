import { expect, onTestFinished, test } from 'vitest'
import type { DashboardData } from '@/core/api/company/dashboard'
import { isVmInTransition } from '@/core/rules/platform/vms'
import { walletOf } from '../billing/wallet'
import { seatsOf } from '../company/seats'
import { companies, people, startTestServer } from '../testing'
import { LAYERS } from './layers'

test('all layers together make a world that the server itself could have made', async () => {
  const server = await startTestServer({ layers: [...LAYERS] })
  onTestFinished(server.stop)
  const { app } = server
  const { db } = app

  const overLimit = db.companies.all().filter((company) => {
    const { agents, platformModelAgents, humans } = seatsOf(app, company)
    return [agents, platformModelAgents, humans].some(({ used, limit }) => used > (limit ?? Infinity))
  })
  expect(overLimit).toEqual([])

  const misplaced = db.employees.all().filter(({ companyId, config: { computerId, engine } }) => {
    const computer = db.computers.get(computerId)
    return computerId && !(computer?.companyId === companyId && computer.engines.some(({ id }) => id === engine))
  })
  expect(misplaced).toEqual([])

  // Examples start no job, so the console would poll such a VM for ever.
  expect(db.vms.all().filter(isVmInTransition)).toEqual([])

  const wallets = [companies.lab, companies.lowOnCredits, companies.outOfCredits].map((id) => walletOf(app, id).status)
  expect(wallets).toEqual(['ok', 'low', 'exhausted'])

  const addresses = db.users.all().map(({ email }) => email)
  expect(new Set(addresses).size).toBe(addresses.length)

  for (const { email } of [people.englishOwner, people.labOwner]) {
    const owner = await server.signIn(email)
    expect((await owner.get<DashboardData>('/kovra/dashboard')).setup?.ready).toBe(true)
  }
})
