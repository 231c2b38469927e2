import { MANAGED_ENGINE } from '@/core/rules/employees/engines'
import type { App } from '../app'
import { LATEST_DAEMON_VERSION } from '../computers/computers'
import type { ComputerRecord, VmRecord } from '../computers/records'
import { isHostReachable } from '../computers/vm-admin'
import { addEmployees } from '../seed/cast'
import { addComputers } from '../seed/computers'
import { companies, computers, employees } from '../seed/handles'
import type { Examples } from '../seed/layers'
import { at } from '../seed/moment'
import { runtimeManifestPath } from './runtime-target'

const macHost: NonNullable<ComputerRecord['lends']> = {
  driver: 'lima',
  budget: { cpus: 20, memoryMib: 49_152, diskGib: 600, maxVms: 6 },
  macos: { supported: true, template: { state: 'ready', build: '24C101' } },
  reported: {
    cpus: 24,
    memoryMib: 65_536,
    diskFreeGib: 812,
    lima: '1.0.3',
    lanAllow: ['192.168.3.20'],
    sharedBase: { ok: true, status: 'running', maxActiveSlots: 4, issues: [] },
  },
}

const addLinuxVm = (
  { db }: App,
  vm: Pick<VmRecord, 'id' | 'companyId' | 'hostComputerId' | 'employeeName'> & Partial<VmRecord>,
) =>
  db.vms.put({
    os: 'linux',
    cpus: 2,
    memoryMib: 4096,
    diskGib: 30,
    observedState: 'running',
    desiredState: 'running',
    ...vm,
  })

function report({ db }: App, id: string, programIds: string[], more?: Partial<ComputerRecord>): void {
  const programs = programIds.map((program) => ({ id: program }))
  const engines = db.computers
    .get(id)
    ?.engines.map((each) => (each.id === MANAGED_ENGINE ? { ...each, programs } : each))
  db.computers.update({ id }, { engines, ...more })
}

function base(app: App): void {
  for (const version of ['1.0.65', LATEST_DAEMON_VERSION, '1.0.70']) {
    const text = JSON.stringify({ runtimeVersion: version, daemonVersion: version })
    app.db.publishedFiles.put({ id: runtimeManifestPath(version), text })
  }
  const accepted = { boundaryAcceptedAt: at('90d 9:58') }
  const dedication = { assignedAt: at('45d 14:20'), lastSeenIp: '203.0.113.24' }
  report(app, computers.hosted, ['git', 'python', 'pandoc'])
  report(app, computers.sharedBase, ['git', 'python', 'pandoc'])
  report(app, computers.desk, ['git', 'python', 'ffmpeg', 'pandoc'], accepted)
  report(app, computers.vmHost, ['git'], { ...accepted, lends: macHost })
  report(app, computers.dedicated, ['git', 'pandoc'], {
    ...accepted,
    placement: { role: 'dedicated', exclusiveAgentId: employees.care.id, dedication },
  })
  addLinuxVm(app, {
    id: 'vm-base',
    companyId: companies.songjian,
    employeeName: '共享 Linux 底座',
    role: 'shared_base',
    hostComputerId: computers.vmHost,
    guestComputerId: computers.sharedBase,
    cpus: 4,
    memoryMib: 8192,
    updates: { securityUpdatedAt: at('1d 4:10'), pendingSecurity: 0 },
  })
}

function history({ db }: App): void {
  const placement = db.computers.get(computers.dedicated)?.placement
  if (!placement?.dedication) return
  const dedication = { ...placement.dedication, sharedAlertAt: at('9d 22:41') }
  db.computers.update({ id: computers.dedicated }, { placement: { ...placement, dedication } })
}

/** A VM that never got its employee would count as on its way for ever. One who has left takes no seat. */
function settle(app: App, vm: VmRecord): void {
  const { companyId, hostComputerId, employeeName: name } = vm
  const [guestComputerId, agentId] = [`pc-${vm.id}`, `agent-${vm.id}`]
  const runs = vm.observedState === 'running' && isHostReachable(app, vm)
  addComputers(app, companyId, [
    {
      id: guestComputerId,
      name,
      offlineSince: runs ? null : at('3h'),
      os: vm.os === 'macos' ? 'darwin' : 'linux',
      placement: { role: 'vm_guest', hostComputerId },
    },
  ])
  addEmployees(app, companyId, [
    {
      id: agentId,
      name,
      role: '虚拟机测试',
      bio: '',
      trade: 'steward',
      avatarBg: '#66783F',
      departedAt: at('20d 18:00'),
    },
  ])
  app.db.vms.update(vm, { guestComputerId, agentId })
}

function crowd(app: App): void {
  const issues = ['wsl2_requires_enable_and_reboot']
  const sharedBase = { ok: false, status: 'stopped', maxActiveSlots: 0, issues, needsReboot: true }
  addComputers(app, companies.lab, [
    {
      id: 'pc-lab-windows-host',
      name: '测试机架 C',
      os: 'win32',
      placement: { role: 'vm_host' },
      lends: { budget: macHost.budget, driver: 'hyper-v', macos: { supported: false }, reported: { sharedBase } },
    },
  ])
  const onHost = { companyId: companies.lab, hostComputerId: 'pc-lab-windows-host' }
  // biome-ignore format: one a line
  const vms: (Partial<VmRecord> & Pick<VmRecord, 'id' | 'employeeName'>)[] = [
    { id: 'vm-lab-failed', employeeName: '启动失败的 Linux', observedState: 'error', lastError: '磁盘镜像校验失败', software: ['ffmpeg'] },
    { id: 'vm-lab-idle', employeeName: '久未更新的 Linux', observedState: 'stopped', desiredState: 'stopped', powerPolicy: 'on_demand', updates: { securityUpdatedAt: at('12d 4:00'), pendingSecurity: 7 } },
  ]
  for (const vm of vms) addLinuxVm(app, { ...onHost, ...vm })
  for (const vm of app.db.vms.by('company', companies.lab)) settle(app, vm)

  const withOwnReports = [companies.songjian, companies.harbor, companies.lab] as string[]
  for (const { id, companyId } of app.db.computers.all())
    if (!withOwnReports.includes(companyId)) report(app, id, ['git', 'python'])

  const template = { state: 'failed', build: '24C101', error: '安装包下载中断' } as const
  app.db.computers.update({ id: 'pc-lab-mac-host' }, { lends: macHost })
  app.db.computers.update({ id: 'pc-lab-mac-second' }, { lends: { ...macHost, macos: { supported: true, template } } })
  app.db.computers.update({ id: 'pc-lab-mac-away' }, { lends: { ...macHost, budget: undefined } })
}

export const examples: Examples = { base, history, crowd }
