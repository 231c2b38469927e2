// What a computer lends to virtual machines and to the shared base, as the forms begin and as the checks read.
import type { LinuxSlotsCheck, SharedBasePrecheck, VmHostStatus } from '@/core/device/computer-helper'
import { SHARED_BASE_BACKEND_LABELS } from '@/core/rules/computers/this-computer'
import { clamp, lookUp } from '@/core/rules/values'

export const MIB_PER_GIB = 1024
export const MINUTE_MS = 60_000

type Machine = Partial<VmHostStatus>

export const machineGiB = ({ memoryMib = 0 }: Machine) => Math.floor(memoryMib / MIB_PER_GIB)
const half = (whole = 0) => Math.floor(whole / 2)

/** Half the machine, until the person has set a budget. */
export function startingBudget(host: Machine) {
  const { budget } = host
  if (budget)
    return { cpus: budget.cpus, memory: budget.memoryMib / MIB_PER_GIB, disk: budget.diskGib, maxVms: budget.maxVms }
  return { cpus: Math.max(1, half(host.cpus)), memory: Math.max(1, half(machineGiB(host))), disk: 120, maxVms: 2 }
}

export function startingBase(host: Machine) {
  const { cpus, memoryMib, diskGib, idleStopMs } = host.sharedBase ?? {}
  return {
    cpus: cpus ?? clamp(half(host.cpus), 2, 4),
    memory: memoryMib ? Math.round(memoryMib / MIB_PER_GIB) : clamp(half(machineGiB(host)), 2, 8),
    disk: diskGib ?? 32,
    idleMinutes: idleStopMs ? Math.max(1, Math.round(idleStopMs / MINUTE_MS)) : 30,
  }
}

export const parseLanAllow = (text: string) =>
  text
    .split(/[\n,，]/)
    .map((address) => address.trim())
    .filter(Boolean)

export function sharedBasePrecheckSummary(answer: SharedBasePrecheck | null) {
  if (!answer) return null
  if (!answer.installed) {
    const details = answer.error ? [answer.error] : []
    return { tone: 'amber', headline: '尚未安装运行环境，暂时无法执行预检', details, enableCommand: null } as const
  }
  const { backend = '', maxActiveSlots = 0, needsAdmin, needsReboot, ok = answer.ok === true } = answer.compact ?? {}
  const { recommendedShape: shape, issues = [], enableCommand } = answer.precheck ?? {}
  const label = lookUp(SHARED_BASE_BACKEND_LABELS, backend) ?? (backend || '共享底座')
  const slots = maxActiveSlots > 0 ? ` · 最多 ${maxActiveSlots} 并发工位` : ''
  const notes = [needsAdmin && '需管理员权限', needsReboot && '启用后需重启'].filter(Boolean).join('，')

  const details = issues.flatMap(({ message, remediation }) =>
    message ? [remediation ? `${message} ${remediation}` : message] : [],
  )
  if (shape?.cpus && shape.memoryMib) {
    const memory = Math.round(shape.memoryMib / MIB_PER_GIB)
    details.unshift(`推荐底座规格：${shape.cpus} 核 · ${memory} GiB 内存 · ${shape.diskGib ?? 32} GiB 磁盘`)
  }
  const headline = `${ok ? '预检通过' : '需要处理'} · ${label}${slots}${notes && `（${notes}）`}`
  return { tone: ok ? 'green' : 'amber', headline, details, enableCommand: enableCommand || null } as const
}

export function linuxSlotsSummary(check: LinuxSlotsCheck | null): string {
  if (!check) return ''
  if (check.supported === false) return '非 Linux 主机无需安装多工位系统组件'
  if (check.ready && check.desktopDeps) return '多工位助手、sudoers 与 Xvnc 桌面依赖均已就绪'
  const missing = [
    !check.helperInstalled ? '未安装 kovra-slot-helper' : !check.helperCurrent && 'kovra-slot-helper 版本需更新',
    (check.sudoers === false || check.canRun === false) && 'sudoers 授权未生效',
    check.desktopDeps === false && '缺少 Xvnc/xauth 桌面依赖',
  ].filter(Boolean)
  return missing.length > 0 ? `待补齐：${missing.join('、')}` : '已就绪'
}
