import type { EmployeeVm, SharedBaseReport, VmResources, VmSize } from '@/core/api/platform/computers'
import { DEFAULT_IDLE_MINUTES } from '@/core/rules/platform/vms'
import { lookUp } from '@/core/rules/values'
import { labelIn } from '../../shared/labels'

export const VmStateLabels = {
  pending: '等待宿主',
  creating: '创建中',
  stopped: '已停止',
  starting: '启动中',
  running: '运行中',
  stopping: '停止中',
  deleting: '删除中',
  deleted: '已删除',
  error: '出错',
  lost: '失联',
}
export const VmDesiredStateLabels = { running: '运行', stopped: '停止', deleted: '删除' }
export const VmOsLabels = { linux: 'Linux', macos: 'macOS' }
export const MacosTemplateStateLabels = {
  none: '未建',
  building: '构建中',
  awaiting_grant: '待负责人授权',
  ready: '就绪',
  failed: '失败',
}

const SharedBaseIssueLabels = {
  virtualization_unavailable: '未开启硬件虚拟化',
  virtualization_disabled: '未开启硬件虚拟化',
  insufficient_memory: '宿主机内存不足 8 GiB',
  insufficient_disk: '磁盘可用空间不足',
  limactl_missing: '缺少 limactl',
  wsl2_requires_enable_and_reboot: '需管理员启用 WSL2 并重启',
  wsl2_fence_rejected: 'WSL2 围栏自检未通过，已回退目录模式',
  unsupported_platform: '当前平台不支持共享底座',
}

export const formatMibAsGib = (mib: number) => `${Math.round(mib / 102.4) / 10} GiB`

export const formatVmSize = ({ cpus, memoryMib, diskGib }: VmSize) =>
  `${cpus} 核 · ${formatMibAsGib(memoryMib)} · ${diskGib} GiB`
export const formatVmResources = (resources: VmResources) => `${formatVmSize(resources)} · ${resources.maxVms} 台`

export const describeVmPowerPolicy = ({ powerPolicy, idleSleepMinutes = DEFAULT_IDLE_MINUTES }: EmployeeVm) =>
  powerPolicy === 'on_demand' ? `按需休眠（空闲 ${idleSleepMinutes} 分钟停机）` : '常驻运行'

export function sharedBaseSummary({
  ok,
  status,
  maxActiveSlots,
  issues,
  needsReboot,
  needsAdmin,
}: SharedBaseReport): string {
  const state = lookUp({ running: '运行中', stopped: '已休眠', native: '原生多工位' }, status) ?? '就绪'
  if (ok) return `共享底座：${state}（上限 ${maxActiveSlots} 活跃工位）`
  const reasons = issues.map((issue) => labelIn(SharedBaseIssueLabels, issue)).join('、') || '预检未通过'
  return `共享底座不可用：${reasons}${needsReboot ? '（需重启电脑）' : needsAdmin ? '（需管理员授权）' : ''}`
}
