import { expect } from 'vitest'
import type { ApiComputer } from '@/core/api/computers/computers'
import type { EmployeeVm, PlatformComputerOverview } from '@/core/api/platform/computers'
import { setComputerStatus } from '../computers/computers'
import { offboard } from '../employees/staffing'
import { found } from '../http/refusal'
import { pairId } from '../ids'
import { blueprints, companies, computers, employees, type SignedIn } from '../testing'
import { test } from '../testing/fixture'
import { testRefusals } from '../testing/refusals'

const KOVRA = '/admin/kovra'
const VMS = `${KOVRA}/companies/${companies.songjian}/vms`
const computerAt = (id: string | null | undefined) => `${KOVRA}/computers/${id}`

const order = {
  ...{ hostComputerId: computers.vmHost, cpus: 2, memoryMib: 4096, diskGib: 30, software: ['ffmpeg'] },
  ...{ blueprintId: blueprints.care, version: 1, name: '小新', providerProfile: 'kovra-managed', requestId: 'r1' },
}
const opened = async (operator: SignedIn) =>
  (await operator.get<{ vms: EmployeeVm[] }>(VMS)).vms.filter(({ employeeName }) => employeeName === order.name)
const overviewOf = async (operator: SignedIn, id: string | null | undefined) =>
  (await operator.get<{ overview: PlatformComputerOverview }>(`${computerAt(id)}/overview`)).overview
const seenBy = async (owner: SignedIn, id: string | null | undefined) =>
  (await owner.get<ApiComputer[]>('/computers')).find((each) => each.id === id)

test('a VM is opened once also over a restart, brings its employee, and is deleted only without it', async ({
  operator,
  owner,
  server,
}) => {
  await operator.post(VMS, order)
  await server.restart()
  await operator.post(VMS, order)
  await expect.poll(() => opened(operator)).toMatchObject([{ observedState: 'running', agentId: expect.any(String) }])
  const [{ id, agentId, guestComputerId }] = (await opened(operator)) as [EmployeeVm]
  const { location, programs, employees: staff } = await overviewOf(operator, guestComputerId)
  expect([location?.host?.computerId, staff.map(({ name }) => name)]).toEqual([computers.vmHost, [order.name]])
  expect(programs.items.find((each) => each.id === 'ffmpeg')?.found).toBe(true)
  // Its host connected it, so nobody was asked.
  expect(server.app.db.computers.get(guestComputerId)).not.toHaveProperty('boundaryAcceptedAt')

  await operator.post(`${KOVRA}/vms/${id}/stop`)
  await expect.poll(() => seenBy(owner, guestComputerId)).toMatchObject({ status: 'offline' })
  await expect(operator.post(`${KOVRA}/vms/${id}/delete`)).rejects.toMatchObject({ code: 'vm_in_use' })
  server.write(() => offboard(server.app, found(server.app.db.employees.get(agentId), 'Employee')))
  await operator.post(`${KOVRA}/vms/${id}/delete`)
  await expect.poll(() => opened(operator)).toEqual([])
  expect(await seenBy(owner, guestComputerId)).toBeUndefined()
})

test('a VM waits for its host, and a delivery that fails by then leaves nothing behind', async ({
  operator,
  server,
}) => {
  const { db } = server.app
  const counts = () => [db.computers.all().length, db.employees.all().length]
  const before = counts()
  const grant = { id: pairId(companies.songjian, blueprints.care) }
  server.app.settings.pace = 1000
  await operator.post(VMS, order)
  server.app.settings.pace = 0
  server.write(() => {
    setComputerStatus(server.app, { id: computers.vmHost }, 'offline')
    db.blueprintGrants.update(grant, { revokedAt: new Date().toISOString() })
    setComputerStatus(server.app, { id: computers.vmHost }, 'online')
  })
  await expect
    .poll(() => opened(operator))
    .toMatchObject([{ observedState: 'error', lastError: expect.stringContaining('not granted') }])
  expect(counts()).toEqual(before)

  server.write(() => db.blueprintGrants.update(grant, { revokedAt: null }))
  await operator.post(`${KOVRA}/vms/${(await opened(operator))[0]?.id}/start`)
  await expect.poll(counts).toEqual(before.map((count) => count + 1))
})

test('a computer follows its own runtime target upwards, never downwards', async ({ operator, owner, server }) => {
  const aim = (runtimeVersion: string) =>
    operator.put(`${computerAt(computers.desk)}/runtime-target`, { runtimeVersion })
  await aim('1.0.70')
  await expect.poll(() => seenBy(owner, computers.desk)).toMatchObject({ daemon_version: '1.0.70' })
  await aim('1.0.65')
  await expect.poll(() => server.app.db.jobs.all()).toEqual([])
  expect((await overviewOf(operator, computers.desk)).runtime).toMatchObject({
    runtimeAhead: true,
    target: { source: 'computer' },
  })
})

test('a dedication is released and given again', async ({ operator, server }) => {
  const place = `${computerAt(computers.dedicated)}/dedication`
  const listed = () => operator.get(`${KOVRA}/companies/${companies.songjian}/dedicated-computers`)
  await operator.delete(place)
  expect(await listed()).toEqual({ computers: [] })
  await expect(operator.put(place, { agentId: employees.writer.id })).rejects.toMatchObject({
    code: 'not_sole_employee',
  })
  await operator.put(place, { agentId: employees.care.id })
  expect(await listed()).toMatchObject({ computers: [{ agentId: employees.care.id }] })
  expect(server.app.db.audit.all().at(-1)?.kind).toBe('dedicated_computer_assigned')
})

const TARGET = `PUT ${computerAt(computers.desk)}/runtime-target`
const mac = { ...order, os: 'macos', cpus: 4, memoryMib: 8192, diskGib: 100, software: [] }

// biome-ignore format: one a line
testRefusals([
  ['operator', `POST ${VMS}`, 409, 'vm_budget_exceeded', { ...order, cpus: 64 }],
  ['operator', `POST ${VMS}`, 409, 'vm_template_parameters', { ...order, blueprintId: blueprints.bookkeeper, version: 3 }],
  ['operator', `POST ${VMS}`, 404, undefined, { ...order, hostComputerId: computers.desk }],
  ['operator', `POST ${VMS}`, 409, 'model_source_not_allowed', { ...order, providerProfile: null }],
  ['operator', `POST ${VMS}`, 400, 'invalid_vm_admin_settings', { ...mac, adminSettings: { username: 'root' } }],
  ['operator', `PUT ${KOVRA}/vms/vm-base/power-policy`, 400, undefined, { powerPolicy: 'on_demand', idleSleepMinutes: 30.5 }],
  ['operator', `PUT ${computerAt(computers.vmHost)}/dedication`, 409, 'not_dedicatable', { agentId: employees.care.id }],
  ['operator', TARGET, 400, 'invalid_runtime_version', { runtimeVersion: '1.0' }],
  ['operator', TARGET, 409, 'runtime_not_published', { runtimeVersion: '9.9.9' }],
  ['operator', TARGET, 409, 'runtime_daemon_mismatch', { runtimeVersion: '1.0.70', daemonVersion: '1.0.69' }],
  ['operator', TARGET, 400, 'manifest_origin_mismatch', { runtimeVersion: '1.0.70', manifestUrl: 'https://elsewhere.example/m.json' }],
])
