// The stand-in for a VM's host: it takes each VM, step by step, to the state that is asked for.
import type { VmSoftwareCatalogue } from '@/core/api/platform/computers'
import { MANAGED_ENGINE } from '@/core/rules/employees/engines'
import { reportedPrograms } from '@/core/rules/platform/delivery'
import { isVmInTransition } from '@/core/rules/platform/vms'
import type { App } from '../app'
import { announceComputer, LATEST_DAEMON_VERSION, revokeComputer, setComputerStatus } from '../computers/computers'
import { issuePairing, redeemPairing } from '../computers/pairing'
import { platformEngine } from '../computers/platform-engine'
import type { ComputerRecord, VmRecord } from '../computers/records'
import { applyVmAdmin, isHostReachable } from '../computers/vm-admin'
import { deliverEmployee } from '../fleet/delivery'
import { found, Refusal } from '../http/refusal'
import { job, later } from '../jobs'
import { blueprintOf } from '../templates/blueprints'
import { now, SECOND } from '../time'

export const VM_SOFTWARE: VmSoftwareCatalogue = {
  base: ['browser', 'git', 'python'],
  software: [
    { id: 'browser', label: '浏览器（含中文字体）', sizeMb: 420 },
    { id: 'git', label: 'Git', sizeMb: 40 },
    { id: 'python', label: 'Python（含 pip）', sizeMb: 160 },
    { id: 'ffmpeg', label: 'FFmpeg（音视频）', sizeMb: 310 },
    { id: 'pandoc', label: 'Pandoc（文档转换）', sizeMb: 190 },
  ],
}

/** The VM's new employee, on the computer that the VM pairs as. */
export function staffVm(app: App, vm: VmRecord): void {
  const { db } = app
  const { companyId, hostComputerId, employeeName: name, order } = vm
  if (!order) return
  const { orderedBy, ...wanted } = order
  const placement = { role: 'vm_guest', hostComputerId } as const
  const kind = db.computers.get(hostComputerId)?.kind === 'vps' ? 'vps' : 'local'
  const guest = redeemPairing(app, issuePairing(app, companyId, { type: 'add', kind, placement }).code, {
    name,
    supervised: true,
    daemonVersion: LATEST_DAEMON_VERSION,
    os: vm.os === 'macos' ? 'darwin' : 'linux',
    engines: [{ ...platformEngine, browser: true, desktop: true }],
  })
  const needed = blueprintOf(app, { id: order.blueprintId, version: order.version })?.programs ?? []
  installSoftware(app, guest, [...VM_SOFTWARE.base, ...(vm.software ?? []), ...needed.map(({ id }) => id)])
  const company = found(db.companies.get(companyId), 'Company')
  const { id } = deliverEmployee(app, company, { ...wanted, name, computerId: guest.id }, { actorId: orderedBy })
  db.computers.update(guest, { placement: { ...placement, exclusiveAgentId: id } })
  db.vms.update(vm, { guestComputerId: guest.id, agentId: id, order: undefined })
}

/** Nothing is ever taken away. */
function installSoftware(app: App, guest: ComputerRecord, ids: string[]): void {
  const programs = [...new Set([...(reportedPrograms(guest.engines) ?? []), ...ids])].map((id) => ({ id }))
  const engines = guest.engines.map((engine) => (engine.id === MANAGED_ENGINE ? { ...engine, programs } : engine))
  announceComputer(app, app.db.computers.update(guest, { engines }))
}

function nextState({ observedState: observed, desiredState: desired }: VmRecord): VmRecord['observedState'] {
  if (observed === desired) return observed
  if (desired === 'deleted') return observed === 'deleting' ? 'deleted' : 'deleting'
  if (observed === 'pending') return 'creating'
  if (desired === 'running') return observed === 'starting' ? 'running' : 'starting'
  return observed === 'stopping' ? 'stopped' : 'stopping'
}

/** A Mac is a copy of its host's template, so it waits until there is one. */
const awaitsTemplate = ({ db }: App, { os, observedState, desiredState, hostComputerId }: VmRecord) =>
  os === 'macos' &&
  observedState === 'pending' &&
  desiredState !== 'deleted' &&
  db.computers.get(hostComputerId)?.lends?.macos.template?.state !== 'ready'

function arrive(app: App, vm: VmRecord): void {
  const guest = app.db.computers.get(vm.guestComputerId)
  if (guest) {
    installSoftware(app, guest, vm.software ?? [])
    setComputerStatus(app, guest, 'online')
  }
  applyVmAdmin.run(app, vm)
  try {
    // The seat may have been taken, or the grant withdrawn, since the order.
    app.store.rehearse(() => staffVm(app, vm))
  } catch (failure) {
    if (!(failure instanceof Refusal)) throw failure
    app.db.vms.update(vm, { observedState: 'error', lastError: `交付员工失败：${failure.message}` })
    return
  }
  staffVm(app, vm)
}

export const stepVm = job('vm.step', 'vms', (app, before) => {
  const isHostGone = app.db.computers.get(before.hostComputerId)?.revokedAt && before.desiredState === 'deleted'
  if (!(isHostGone || isHostReachable(app, before)) || awaitsTemplate(app, before)) return
  const observedState = nextState(before)
  const updates = before.updates ?? (observedState === 'running' ? { securityUpdatedAt: now() } : undefined)
  const vm = app.db.vms.update(before, { observedState, updates, lastError: undefined })
  const guest = app.db.computers.get(vm.guestComputerId)
  if (observedState !== vm.desiredState) advance(app, vm)
  else if (observedState === 'running') arrive(app, vm)
  else if (guest && observedState === 'stopped') setComputerStatus(app, guest, 'offline')
  else if (guest) revokeComputer(app, guest)
})

export function advance(app: App, vm: VmRecord): void {
  later(app, stepVm, vm, 2 * SECOND)
}

export function resumeVms(app: App, host: ComputerRecord): void {
  for (const vm of app.db.vms.by('company', host.companyId))
    if (vm.hostComputerId === host.id && isVmInTransition(vm)) advance(app, vm)
}
