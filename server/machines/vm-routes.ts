// Operators only say what a VM should be; its host follows (`vm-life.ts`).
import type { EmployeeVm, VmHost } from '@/core/api/platform/computers'
import { MANAGED_PROFILE } from '@/core/rules/employees/engines'
import { sumOf } from '@/core/rules/lists'
import { missingRequiredParams } from '@/core/rules/platform/blueprint-versions'
import {
  IDLE_MINUTES,
  isVmGone,
  MAX_MACOS_VMS_PER_HOST,
  macosVmCount,
  remainingBudget,
  VM_BOUNDS,
} from '@/core/rules/platform/vms'
import type { App } from '../app'
import { audit } from '../company/audit'
import { requireFlag } from '../company/flags'
import { computersOf, lastSeenOf, staffOn } from '../computers/computers'
import type { ComputerRecord, VmRecord } from '../computers/records'
import { isHostReachable, readVmAdminSettings, requestVmAdmin, supportsVmAdmin } from '../computers/vm-admin'
import { computerName } from '../fleet/computer-views'
import type { Body } from '../http/body'
import { createOnce } from '../http/once'
import { companyAt } from '../http/operator'
import { conflict, found, invalid } from '../http/refusal'
import { asOperator, type PersonCall } from '../http/route'
import { newId } from '../ids'
import { blueprintOf } from '../templates/blueprints'
import { advance, staffVm, VM_SOFTWARE } from './vm-life'

const vmsOf = ({ db }: App, companyId: string) => db.vms.by('company', companyId).filter((vm) => !isVmGone(vm))

function toHost(app: App, computer: ComputerRecord): VmHost {
  const { id, companyId, kind, status, lends } = computer
  const own = vmsOf(app, companyId).filter(({ hostComputerId }) => hostComputerId === id)
  const sum = (resource: 'cpus' | 'memoryMib' | 'diskGib') => sumOf(own, (vm) => vm[resource])
  return {
    computerId: id,
    name: computerName(computer),
    kind,
    macos: { supported: false },
    ...lends,
    reachable: status !== 'offline',
    reportedAt: lastSeenOf(computer),
    used: { cpus: sum('cpus'), memoryMib: sum('memoryMib'), diskGib: sum('diskGib'), maxVms: own.length },
    reported: { ...lends?.reported, adminCredentials: supportsVmAdmin(computer) ? 1 : undefined },
  }
}

const hostsOf = (app: App, companyId: string) =>
  computersOf(app, companyId).flatMap((each) => (each.placement?.role === 'vm_host' ? toHost(app, each) : []))

function toVm(app: App, record: VmRecord): EmployeeVm {
  const { admin, order, companyId, ...vm } = record
  const guest = vm.role === 'shared_base' ? undefined : app.db.computers.get(vm.guestComputerId)
  const agentId = (guest && staffOn(app, guest)[0]?.id) ?? vm.agentId
  return { ...vm, agentId, hostReachable: isHostReachable(app, record) }
}

const note = (app: App, kind: string, { id, companyId, employeeName }: VmRecord, more?: object) =>
  void audit(app, { kind, companyId, objectId: id, detail: { vmId: id, name: employeeName, ...more } })

function wholeNumber(body: Body, name: string, { min, max }: { min: number; max: number }, unit = 1): number {
  const value = body.number(name, min * unit, max * unit)
  if (!Number.isInteger(value)) throw invalid(`${name} must be a whole number`)
  return value
}

const powerIn = (body: Body): Pick<VmRecord, 'powerPolicy' | 'idleSleepMinutes'> =>
  body.oneOf('powerPolicy', ['on_demand', 'always_on', null]) === 'on_demand'
    ? { powerPolicy: 'on_demand', idleSleepMinutes: wholeNumber(body, 'idleSleepMinutes', IDLE_MINUTES) }
    : { powerPolicy: 'always_on' }

function softwareIn(body: Body, os: VmRecord['os']): string[] {
  const ids = [...new Set(body.texts('software'))]
  const isKnown = (id: string) => os === 'linux' && VM_SOFTWARE.software.some((each) => each.id === id)
  if (!ids.every(isKnown)) throw invalid('There is no such software for this VM')
  return ids
}

function open(call: PersonCall, companyId: string): VmRecord {
  const { body, db, user } = call
  const os = body.oneOf('os', ['macos', 'linux', null]) ?? 'linux'
  const host = found(
    hostsOf(call, companyId).find(({ computerId }) => computerId === body.fields.hostComputerId),
    'Host',
  )
  const left = remainingBudget(host)
  if (!host.reachable || !left) throw conflict('这台宿主不在线，或还没有设好预算。', 'vm_host_unavailable')
  if (os === 'macos') {
    requireFlag(call, companyId, 'kovra_macos_vms')
    if (!host.macos.supported || macosVmCount(vmsOf(call, companyId), host.computerId) >= MAX_MACOS_VMS_PER_HOST)
      throw conflict('这台宿主不能再开 macOS 虚拟机。', 'vm_macos_unavailable')
  }
  const cpus = wholeNumber(body, 'cpus', VM_BOUNDS[os].cpus)
  const memoryMib = wholeNumber(body, 'memoryMib', VM_BOUNDS[os].memoryGib, 1024)
  const diskGib = wholeNumber(body, 'diskGib', VM_BOUNDS[os].diskGib)
  if (cpus > left.cpus || memoryMib > left.memoryMib || diskGib > left.diskGib || left.maxVms < 1)
    throw conflict('超出了这台宿主的剩余预算。', 'vm_budget_exceeded')

  const blueprint = { id: body.text('blueprintId'), version: body.number('version', 1, Number.MAX_SAFE_INTEGER) }
  if (missingRequiredParams(blueprintOf(call, blueprint), {}).length > 0)
    throw conflict(
      '这个模板有必填参数，不能随虚拟机一起交付；请换一个模板，或把员工交付到已有的电脑上。',
      'vm_template_parameters',
    )

  const vm = db.vms.put({
    id: newId('vm-'),
    companyId,
    hostComputerId: host.computerId,
    os,
    cpus,
    memoryMib,
    diskGib,
    ...powerIn(body),
    employeeName: body.text('name', 100),
    software: softwareIn(body, os),
    observedState: 'pending',
    desiredState: 'running',
    order: {
      blueprintId: blueprint.id,
      version: blueprint.version,
      providerProfile: body.oneOf('providerProfile', [MANAGED_PROFILE, null]),
      orderedBy: user.id,
    },
  })
  // What would refuse the employee refuses the order, before anything is built.
  call.store.rehearse(() => staffVm(call, vm))
  note(call, 'vm_created', vm)
  if (os === 'macos' && body.has('adminSettings')) {
    requireFlag(call, companyId, 'kovra_vm_admin_credentials', 'vm_admin_disabled')
    requestVmAdmin(call, vm, readVmAdminSettings(body.object('adminSettings')))
  }
  advance(call, vm)
  return vm
}

function vmAt(call: PersonCall): VmRecord {
  const vm = call.db.vms.get(call.param('id'))
  return found(vm?.desiredState !== 'deleted' && vm, 'VM')
}

function ask(call: PersonCall, desiredState: VmRecord['desiredState'], kind: string): void {
  const vm = vmAt(call)
  const guest = call.db.computers.get(vm.guestComputerId)
  if (desiredState === 'deleted' && guest && staffOn(call, guest).length > 0)
    throw conflict('这台虚拟机上还有在职的数字员工：先让他们离职或迁走。', 'vm_in_use')
  advance(call, call.db.vms.update(vm, { desiredState }))
  note(call, kind, vm)
}

const COMPANY = '/admin/kovra/companies/:companyId'

export const vmRoutes = [
  asOperator('GET /admin/kovra/vm-software', () => VM_SOFTWARE),
  asOperator(`GET ${COMPANY}/vm-hosts`, (call) => ({ hosts: hostsOf(call, companyAt(call).id) })),
  asOperator(`GET ${COMPANY}/vms`, (call) => ({ vms: vmsOf(call, companyAt(call).id).map((vm) => toVm(call, vm)) })),
  asOperator(`POST ${COMPANY}/vms`, (call) => {
    const { id } = companyAt(call)
    requireFlag(call, id, 'kovra_vm_environments')
    createOnce(call, `VM of ${id}`, call.db.vms, () => open(call, id))
  }),
  asOperator('POST /admin/kovra/vms/:id/start', (call) => ask(call, 'running', 'vm_started')),
  asOperator('POST /admin/kovra/vms/:id/stop', (call) => ask(call, 'stopped', 'vm_stopped')),
  asOperator('POST /admin/kovra/vms/:id/delete', (call) => ask(call, 'deleted', 'vm_deleted')),
  asOperator('PUT /admin/kovra/vms/:id/power-policy', (call) => {
    const [vm, power] = [vmAt(call), powerIn(call.body)]
    note(call, 'vm_power_policy_changed', call.db.vms.update(vm, power), power)
  }),
  asOperator('PUT /admin/kovra/vms/:id/software', (call) => {
    const vm = vmAt(call)
    const software = softwareIn(call.body, vm.os)
    advance(call, call.db.vms.update(vm, { software }))
    note(call, 'vm_software_changed', vm, { software })
  }),
]
