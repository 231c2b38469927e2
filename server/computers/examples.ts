import type { App } from '../app'
import { newSecret } from '../ids'
import { addComputers } from '../seed/computers'
import { companies, computers, employees, vms } from '../seed/handles'
import type { Examples } from '../seed/layers'
import { at } from '../seed/moment'
import type { VmAdminRecord, VmRecord } from './records'
import { seal } from './sealing'

type Mac = Pick<VmRecord, 'id' | 'employeeName'> & Partial<Omit<VmRecord, 'admin'>> & { admin?: Partial<VmAdminRecord> }

function addMacs(app: App, companyId: string, hostComputerId: string, macs: Mac[]): void {
  const running = { observedState: 'running', desiredState: 'running' } as const
  for (const { admin, ...mac } of macs) {
    const ready = { username: 'kovra-admin', state: 'ready', operationId: `op-${mac.id}`, created: true } as const
    app.db.vms.put({
      companyId,
      hostComputerId,
      os: 'macos',
      cpus: 4,
      memoryMib: 8192,
      diskGib: 100,
      ...running,
      ...mac,
      admin: admin && { ...ready, sealedPassword: seal(app, newSecret()), ...admin },
    })
  }
}

function base(app: App): void {
  const mac = { id: vms.mac, employeeName: 'Mac 虚拟机 01', guestComputerId: computers.vmGuest, admin: {} }
  addMacs(app, companies.songjian, computers.vmHost, [{ ...mac, agentId: employees.departed.id }])
}

function crowd(app: App): void {
  const host = { os: 'darwin', placement: { role: 'vm_host' } } as const
  addComputers(app, companies.lab, [
    { ...host, id: 'pc-lab-mac-host', name: '测试机架 A' },
    { ...host, id: 'pc-lab-mac-second', name: '测试机架 D' },
    { ...host, id: 'pc-lab-mac-away', name: '测试机架 B', offlineSince: at('3h') },
  ])
  const taken = { state: 'error', errorCode: 'account_conflict' } as const
  // biome-ignore format: one a line
  addMacs(app, companies.lab, 'pc-lab-mac-host', [
    { id: 'vm-lab-blank', employeeName: '待设置的 Mac' },
    { id: 'vm-lab-taken', employeeName: '账号冲突的 Mac', admin: { ...taken, username: 'employee', created: false } },
    { id: 'vm-lab-changed', employeeName: '账号被改动的 Mac', hostComputerId: 'pc-lab-mac-second', admin: taken },
    { id: 'vm-lab-stopped', employeeName: '已停止的 Mac', hostComputerId: 'pc-lab-mac-second', observedState: 'stopped', desiredState: 'stopped', admin: { state: 'revoked' } },
    { id: 'vm-lab-away', employeeName: '宿主离线的 Mac', hostComputerId: 'pc-lab-mac-away', admin: { state: 'pending' } },
  ])
}

export const examples: Examples = { base, crowd }
