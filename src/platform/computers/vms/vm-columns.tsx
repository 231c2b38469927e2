import type { EmployeeVm, VmHost } from '@/core/api/platform/computers'
import { DAY_MS } from '@/core/format/time'
import { dotted } from '@/core/rules/lists'
import type { Column } from '@/ui/table/data-table'
import { formatDateTime, labelIn, runtimeLocationLabel } from '../../shared/labels'
import { lines, muted, typed, warning } from '../../shared/records'
import { StandingPill } from '../../shared/widgets'
import {
  describeVmPowerPolicy,
  formatMibAsGib,
  formatVmResources,
  formatVmSize,
  MacosTemplateStateLabels,
  sharedBaseSummary,
  VmDesiredStateLabels,
  VmOsLabels,
  VmStateLabels,
} from './vm-texts'

function hardware({ driver, reported: { cpus, memoryMib, diskFreeGib, lima, lanAllow, sharedBase } }: VmHost) {
  const base = sharedBase && sharedBaseSummary(sharedBase)
  return lines(
    `${cpus ?? '—'} 核 · ${memoryMib ? formatMibAsGib(memoryMib) : '—'}`,
    `剩余磁盘 ${diskFreeGib ?? '—'} GiB · ${driver === 'hyper-v' ? 'Hyper-V' : `Lima ${lima ?? '—'}`}`,
    `内网放行：${lanAllow?.join('、') || '无'}`,
    sharedBase?.ok ? base : warning(base),
  )
}

function macos({ macos: { supported, template } }: VmHost) {
  if (!supported) return muted('不支持')
  return lines(
    `模板${labelIn(MacosTemplateStateLabels, template?.state ?? 'none')}`,
    template?.build && `系统 ${template.build}`,
    warning(template?.error),
  )
}

export const hostColumns = (macosEnabled: boolean): Column<VmHost>[] => [
  { key: 'name', head: '宿主电脑', cell: (host) => lines(<b>{host.name}</b>, host.computerId) },
  { key: 'kind', head: '归属', cell: ({ kind }) => runtimeLocationLabel(kind) },
  {
    key: 'status',
    head: '状态',
    cell: ({ reachable, reportedAt }) =>
      lines(
        <StandingPill tone={reachable ? 'green' : 'red'} label={reachable ? '在线' : '失联'} />,
        `上报 ${formatDateTime(reportedAt)}`,
      ),
  },
  {
    key: 'budget',
    head: '借出预算',
    cell: ({ budget }) => (budget ? formatVmResources(budget) : muted('未设置（不能开）')),
  },
  { key: 'used', head: '已占用', cell: ({ used }) => formatVmResources(used) },
  { key: 'hardware', head: '本机', cell: hardware },
  ...(macosEnabled ? [{ key: 'macos', head: 'macOS', cell: macos }] : []),
]

function VmSecurityUpdates({ updates }: Pick<EmployeeVm, 'updates'>) {
  if (!updates) return '安全更新：宿主还没检查'
  const { securityUpdatedAt: at, pendingSecurity } = updates
  const text = `安全更新：${at ? `上次 ${formatDateTime(at)}` : '从未自动更新'} · ${pendingSecurity ? `待装 ${pendingSecurity} 个` : '无待装'}`
  return !at || Date.now() - Date.parse(at) > 3 * DAY_MS ? warning(text) : text
}

const STATE_TONES: Partial<Record<EmployeeVm['observedState'], 'green' | 'gray' | 'red'>> = {
  running: 'green',
  stopped: 'gray',
  deleted: 'gray',
  error: 'red',
  lost: 'red',
}

export const vmColumns = (hosts: VmHost[]): Column<EmployeeVm>[] => [
  {
    key: 'name',
    head: '员工',
    cell: ({ employeeName, role, agentId, software = [] }) =>
      lines(
        <b>{employeeName}</b>,
        dotted(
          role === 'shared_base' ? '共享多工位底座' : agentId ? `员工 ${agentId}` : '待交付',
          software.length > 0 && `软件 ${software.join('、')}`,
        ),
      ),
  },
  {
    key: 'host',
    head: '宿主',
    cell: ({ hostComputerId: id, hostReachable }) =>
      lines(
        typed(hosts.find(({ computerId }) => computerId === id)?.name ?? id),
        !hostReachable && warning('宿主失联'),
      ),
  },
  {
    key: 'state',
    head: '状态',
    width: 120,
    cell: ({ observedState, desiredState, lastError }) =>
      lines(
        <StandingPill tone={STATE_TONES[observedState] ?? 'blue'} label={VmStateLabels[observedState]} />,
        desiredState !== 'running' && `要求：${VmDesiredStateLabels[desiredState]}`,
        warning(lastError),
      ),
  },
  {
    key: 'size',
    head: '系统 · 规格',
    cell: (vm) =>
      lines(
        VmOsLabels[vm.os],
        formatVmSize(vm),
        describeVmPowerPolicy(vm),
        vm.os === 'linux' && <VmSecurityUpdates updates={vm.updates} />,
      ),
  },
  {
    key: 'guest',
    head: '来宾电脑',
    cell: ({ guestComputerId }) => (guestComputerId ? <code>{guestComputerId}</code> : muted('未配对')),
  },
]
