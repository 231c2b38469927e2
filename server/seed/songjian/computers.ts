import type { DetectedEngine } from '@/core/api/computers/computers'
import { platformEngine } from '../../computers/platform-engine'
import type { Machine } from '../computers'
import { computers, employees } from '../handles'
import { at } from '../moment'

const ownAccount: DetectedEngine = {
  id: 'claude',
  providerProfiles: [
    { id: 'studio', label: '工作室账号' },
    { id: 'finance', label: '财务专用账号', model: 'standard', fastModel: 'small' },
  ],
  modelCatalog: {
    models: [
      { id: 'opus', label: 'Opus', recommendedFor: ['big'], supportsFastMode: true },
      { id: 'standard', label: 'Standard', supportsFastMode: false },
      { id: 'small', label: 'Small', recommendedFor: ['small'] },
    ],
    defaultModel: 'opus',
    defaultFastModel: 'small',
    supportsCustom: true,
  },
}

const withPresets: DetectedEngine = {
  id: 'codex',
  modelCatalog: { models: [{ id: 'default', label: 'Default' }], source: 'presets', supportsCustom: true },
}

const multiSlot: DetectedEngine = { ...platformEngine, desktopMode: 'multi_slot' }
const stale: DetectedEngine = { ...platformEngine, modelCatalog: { ...platformEngine.modelCatalog, stale: true } }
const onHost = { hostComputerId: computers.vmHost }

export const songjianComputers = (): Machine[] => [
  { id: computers.cloud, name: '珂沃云电脑', kind: 'cloud' },
  { id: computers.hosted, name: '托管主机 01', kind: 'vps' },
  { id: computers.desk, name: '运营工作台', engines: [platformEngine, ownAccount, withPresets] },
  { id: computers.busy, name: '财务室台式机', os: 'win32', status: 'busy', engines: [ownAccount] },
  { id: computers.kiln, name: '窑房记录机', engines: [stale] },
  { id: computers.offline, name: '摄影棚电脑', os: 'darwin', daemonVersion: '1.0.61', offlineSince: at('1d 19:12') },
  { id: computers.spare, name: '', engines: [multiSlot], pairedAt: at('2d 11:30') },
  { id: computers.dedicated, name: '客服 Mac', os: 'darwin', placement: { role: 'dedicated', exclusiveAgentId: employees.care.id } },
  { id: computers.vmHost, name: '机房主机', os: 'darwin', placement: { role: 'vm_host' } },
  { id: computers.sharedBase, name: 'shared-base-k7q2', engines: [multiSlot], placement: { role: 'shared_base', ...onHost } },
  { id: computers.vmGuest, name: 'Mac 虚拟机 01', os: 'darwin', placement: { role: 'vm_guest', ...onHost } },
]
