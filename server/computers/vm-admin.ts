// The administrator's account of each Mac VM: asked for here, made by the VM's host, shown on request.
import type { VmAdminList, VmAdminSecret, VmAdminSettings } from '@/core/api/computers/vm-admin'
import { areValidVmAdminSettings } from '@/core/rules/computers/vm-admin'
import type { App } from '../app'
import { audit } from '../company/audit'
import { flagsOf, requireFlag } from '../company/flags'
import type { Body } from '../http/body'
import { createOnce } from '../http/once'
import { companyAt } from '../http/operator'
import { conflict, found, invalid } from '../http/refusal'
import { asManager, asOperator, type PersonCall } from '../http/route'
import { newId, newSecret } from '../ids'
import { job, later } from '../jobs'
import { SECOND } from '../time'
import type { ComputerRecord, VmRecord } from './records'
import { seal, unseal } from './sealing'

const FIRST_SUPPORTING_VERSION = '1.0.65'
/** Every guest has these from its image. */
const ACCOUNTS_OF_THE_IMAGE = ['employee', 'worker']

export const supportsVmAdmin = (host: ComputerRecord | undefined) =>
  host !== undefined && host.daemonVersion.localeCompare(FIRST_SUPPORTING_VERSION, 'en', { numeric: true }) >= 0

export const isHostReachable = ({ db }: App, vm: VmRecord) =>
  (db.computers.get(vm.hostComputerId)?.status ?? 'offline') !== 'offline'

const macsOf = ({ db }: App, companyId: string) =>
  db.vms.by('company', companyId).filter(({ os, desiredState }) => os === 'macos' && desiredState !== 'deleted')

const canReplaceConflict = ({ admin }: VmRecord) => admin?.errorCode === 'account_conflict' && !admin.created

const note = (app: App, kind: string, { id, companyId, admin }: VmRecord) =>
  audit(app, { kind, companyId, objectId: id, detail: { vmId: id, username: admin?.username }, forCompany: true })

export function readVmAdminSettings(body: Body | null): VmAdminSettings {
  const { username, password } = body?.fields ?? {}
  const settings = typeof username === 'string' &&
    (password === undefined || typeof password === 'string') && { username, password }
  if (settings && areValidVmAdminSettings(settings)) return settings
  throw invalid('This account name or password cannot be used', 'invalid_vm_admin_settings')
}

/** It stays pending until the VM runs and its host is there. */
export function requestVmAdmin(
  app: App,
  vm: VmRecord,
  { username, password = newSecret() }: VmAdminSettings,
): VmRecord {
  if (!supportsVmAdmin(app.db.computers.get(vm.hostComputerId))) {
    throw conflict('The runtime of the host is too old', 'vm_admin_host_unsupported')
  }
  const created = vm.admin?.created ?? false
  const asked = app.db.vms.update(vm, {
    admin: { username, state: 'pending', operationId: newId('op-'), sealedPassword: seal(app, password), created },
  })
  note(app, 'vm_admin_requested', asked)
  later(app, applyVmAdmin, asked, 4 * SECOND)
  return asked
}

const isDue = (app: App, vm: VmRecord) =>
  vm.admin?.state === 'pending' && vm.observedState === 'running' && isHostReachable(app, vm)

export const applyVmAdmin = job('vm.admin', 'vms', (app, vm) => {
  const { admin } = vm
  if (!admin || !isDue(app, vm)) return
  const taken = ACCOUNTS_OF_THE_IMAGE.includes(admin.username)
  const outcome = taken
    ? ({ state: 'error', errorCode: 'account_conflict' } as const)
    : ({ state: 'ready', created: true } as const)
  note(app, taken ? 'vm_admin_failed' : 'vm_admin_applied', app.db.vms.update(vm, { admin: { ...admin, ...outcome } }))
})

/** A host that comes back, or whose VM has started, takes up what waited for it. */
export const resumeVmAdmins = (app: App) =>
  app.timers.every(10 * SECOND, () => {
    for (const vm of app.db.vms.all()) if (isDue(app, vm)) app.store.write(() => applyVmAdmin.run(app, vm))
  })

function list(app: App, companyId: string): VmAdminList {
  if (!flagsOf(app, companyId).kovra_vm_admin_credentials) return { enabled: false, vms: [] }
  const vms = macsOf(app, companyId).map((vm) => {
    const { admin } = vm
    return {
      vmId: vm.id,
      name: vm.employeeName,
      supported: supportsVmAdmin(app.db.computers.get(vm.hostComputerId)),
      hostReachable: isHostReachable(app, vm),
      desiredState: vm.desiredState,
      canReplaceConflict: canReplaceConflict(vm),
      credential: admin && {
        username: admin.username,
        state: admin.state,
        operationId: admin.operationId,
        errorCode: admin.errorCode,
      },
    }
  })
  return { enabled: true, vms }
}

function macAt(call: PersonCall, companyId: string): VmRecord {
  requireFlag(call, companyId, 'kovra_vm_admin_credentials', 'vm_admin_disabled')
  return found(
    macsOf(call, companyId).find(({ id }) => id === call.param('id')),
    'VM',
  )
}

function set(call: PersonCall, companyId: string): void {
  const vm = macAt(call, companyId)
  createOnce(call, `administrator of ${vm.id}`, call.db.vms, () => {
    const { admin } = vm
    const settings = readVmAdminSettings(call.body.object('settings'))
    if (vm.desiredState !== 'running') throw conflict('The VM is stopped', 'vm_admin_not_running')
    if (admin && !canReplaceConflict(vm)) {
      if (admin.state === 'pending' || admin.state === 'error')
        throw conflict('The host has not confirmed the last change', 'vm_admin_pending')
      if (admin.username !== settings.username)
        throw conflict('The account cannot be renamed', 'vm_admin_username_locked')
    }
    return requestVmAdmin(call, vm, settings)
  })
}

function reveal(call: PersonCall, companyId: string): VmAdminSecret {
  const vm = macAt(call, companyId)
  if (vm.admin?.state !== 'ready') throw conflict('The host has not confirmed the account', 'vm_admin_not_ready')
  const password = unseal(call, vm.admin.sealedPassword)
  if (!password) throw conflict('The password must be set again', 'vm_admin_stale')
  note(call, 'vm_admin_revealed', vm)
  return { username: vm.admin.username, password, operationId: vm.admin.operationId }
}

const OPERATORS = '/admin/kovra/companies/:companyId'

export const vmAdminRoutes = [
  asManager('GET /kovra/vm-admin-credentials', (call) => list(call, call.company.id)),
  asManager('POST /kovra/vms/:id/admin-credentials', (call) => set(call, call.company.id)),
  asManager('POST /kovra/vms/:id/admin-credentials/reveal', (call) => reveal(call, call.company.id)),
  asOperator(`GET ${OPERATORS}/vm-admin-credentials`, (call) => list(call, companyAt(call).id)),
  asOperator(`POST ${OPERATORS}/vms/:id/admin-credentials`, (call) => set(call, companyAt(call).id)),
  asOperator(`POST ${OPERATORS}/vms/:id/admin-credentials/reveal`, (call) => reveal(call, companyAt(call).id)),
]
