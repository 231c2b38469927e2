// A component's state on a computer, in words.
import type { Combination, ComponentComputer, ComponentRelease, WithdrawalImpact } from '@/core/api/platform/components'
import {
  awaitsDiskAccess,
  effectiveComponentTarget,
  isTargetStale,
  needsComponentAttention,
  runsOn,
  stableObstacle,
} from '@/core/rules/platform/components'
import type { Tone } from '@/core/rules/tone'
import { lookUp } from '@/core/rules/values'
import { labelIn } from '../shared/labels'

export const ReleaseStatusLabels = {
  trial: { label: '试用', tone: 'blue' },
  stable: { label: '正式', tone: 'green' },
  withdrawn: { label: '撤回', tone: 'gray' },
} as const

const ComponentStateLabels: Record<string, [label: string, Tone]> = {
  idle: ['已是目标版本', 'green'],
  pending_idle: ['等待空闲', 'amber'],
  downloading: ['下载中', 'blue'],
  verifying: ['校验中', 'blue'],
  installing: ['安装中', 'blue'],
  self_check: ['自检中', 'blue'],
  rolled_back: ['已回滚', 'red'],
  incompatible: ['不兼容，能力已停用', 'red'],
  awaiting_consent: ['等待企业管理员确认', 'amber'],
  manual: ['需要人工处理', 'red'],
}

const WECHAT_STEPS = {
  isolation_unavailable: '等待员工运行环境的安全检查',
  preparing: '正在准备首次微信登录',
  waiting_for_login: '请在已打开的微信窗口扫码并在手机确认',
  capturing: '正在初始化微信',
  verifying: '正在验证微信数据',
  quitting: '正在完成微信初始化',
  incomplete: '微信初始化未完成，运行环境会在空闲时重试',
}

const FULL_DISK_ACCESS_HINT =
  '请这台 Mac 前的人打开「系统设置 → 隐私与安全性 → 完全磁盘访问」，打开「珂沃微信」（列表里没有就点「+」添加），并输入这台 Mac 的管理员密码。可以先点「在这台 Mac 上打开授权页」。'

const DaemonMessageTranslations: [RegExp, string][] = [
  [/^an employee on this computer is working$/, '有员工正在这台电脑上工作'],
  [/^a person is using the desktop$/, '有人正在使用桌面'],
  [/^the desktop lease is taken$/, '桌面正被占用'],
  [/^self-check failed: the app did not answer in time$/, '自检失败：应用没有按时响应'],
  [/^self-check failed: (.*)$/s, '自检失败：$1'],
  [/^self-check reported ([\d.]+), not ([\d.]+)$/, '自检报出的版本是 $1，不是 $2'],
  [/^refusing to move from ([\d.]+) down to ([\d.]+).*$/s, '不会从 $1 降到 $2：只能回到本机保留的上一版'],
  [/^release refused: (\S+)$/, '发布清单被拒：$1'],
  [/^disabled by the platform: (.*)$/s, '平台已停用：$1'],
  [/^full_disk_access_missing$/, '还没有完全磁盘访问'],
]

export function translateDaemonDetail(detail: string | null | undefined): string | null {
  if (!detail) return null
  const row = DaemonMessageTranslations.find(([pattern]) => pattern.test(detail))
  return row ? detail.replace(...row) : detail
}

/** The first rule that applies decides. */
export function componentComputerStatus(
  computer: ComponentComputer,
  now = Date.now(),
  compatible: boolean | null = null,
) {
  const { reportedAt, state, stateDetail, installedVersion, targetVersion, clientVersion, delivery } = computer
  const is = (label: string, tone: Tone, detail = translateDaemonDetail(stateDetail)) => ({ label, tone, detail })
  if (!reportedAt) return is('未上报', 'gray', '运行环境还不会上报组件状态')

  const step = stateDetail?.match(/^wechat_initialization_(.+)$/)?.[1]
  const stepDetail = lookUp(WECHAT_STEPS, step)
  if (stepDetail) return is(step === 'waiting_for_login' ? '等待微信扫码登录' : '微信初始化', 'amber', stepDetail)
  if (awaitsDiskAccess(computer)) return is('等待在这台 Mac 上授予完全磁盘访问', 'amber', FULL_DISK_ACCESS_HINT)
  if (state && state !== 'idle') {
    const [label = state, tone = 'gray'] = lookUp(ComponentStateLabels, state) ?? []
    return is(label, tone)
  }

  const target = effectiveComponentTarget(computer)
  if (delivery?.action === 'disable') return is('无可下发版本，停用组件', 'red')
  if (target && target !== installedVersion) {
    return isTargetStale(computer, now)
      ? is(`${target} 已指定超过一天，仍未安装`, 'red')
      : is(`等待安装 ${target}`, 'amber')
  }
  if (compatible === false)
    return is(
      `官方软件 ${clientVersion ?? '?'} 没有兼容行`,
      'amber',
      '这台电脑的能力会被拒绝，先在「兼容」里补兼容行或推兼容的版本',
    )
  if (delivery?.action === 'updates_off') return is('已指定，自动更新关闭', 'gray')
  if (!targetVersion)
    return installedVersion ? is('没有指定目标', 'gray') : is('未安装', 'gray', '指定一个版本后，电脑空闲时会自己安装')
  return is(target && target !== targetVersion ? '已是回退目标版本' : '已是目标版本', 'green')
}

export const ComponentComputerFilters = [
  { key: 'all', label: '全部' },
  { key: 'attention', label: '需要处理' },
  { key: 'pending', label: '等待安装' },
  { key: 'current', label: '已是目标版本' },
  { key: 'unset', label: '未指定目标' },
]

export function filterComponentComputers(
  computer: ComponentComputer,
  filter: string,
  search: string,
  now = Date.now(),
): boolean {
  const { computerName, companyName, computerId, installedVersion, targetVersion } = computer
  if (!`${computerName} ${companyName} ${computerId}`.toLowerCase().includes(search.trim().toLowerCase())) return false
  const target = effectiveComponentTarget(computer)
  const passes = {
    attention: needsComponentAttention(computer, now),
    pending: target !== null && target !== installedVersion,
    current: target !== null && target === installedVersion,
    unset: !targetVersion,
  }
  return lookUp(passes, filter) ?? true
}

export const stableBlocker = (release: ComponentRelease, compat: readonly Combination[]) =>
  stableObstacle(release, compat)?.[1] ?? null

export function describeWithdrawalAction({ action, nextVersion, targetVersion }: WithdrawalImpact): string | undefined {
  const texts = {
    rollback: `回退目标为 ${nextVersion}`,
    disable: '无适用的更低正式版，将停用此组件能力',
    updates_off: '企业自动更新已关闭，当前不下发指令',
    unchanged: targetVersion
      ? `已安装此版本，继续按原目标 ${targetVersion} 处理`
      : '已安装此版本，未指定安装目标，不下发更新指令',
  }
  return lookUp(texts, action)
}

export function releaseInstallCounts(release: ComponentRelease, computers: readonly ComponentComputer[]) {
  const count = (field: 'installedVersion' | 'targetVersion') =>
    computers.filter((each) => runsOn(release, each) && each[field] === release.version).length
  return { installed: count('installedVersion'), targeted: count('targetVersion') }
}

const PreflightReasonLabels = {
  computer_not_found: '找不到这台电脑',
  computer_revoked: '电脑已吊销',
  not_reported: '这台电脑还没上报组件状态（运行环境需要更新）',
  release_not_found: '这个版本没有登记',
  no_build_for_platform: '这个版本没有这台电脑平台的构建',
  release_withdrawn: '这个版本已撤回',
  client_incompatible: '电脑上的官方软件版本不在这个版本的兼容行里',
  host_protocol_too_old: '电脑的运行环境太旧，先升级运行环境',
  trial_release: '试用版',
  updates_off: '企业未开启组件自动更新，需要手工安装',
  offline: '电脑离线，上线后才会安装',
}
export const describePreflightReason = (reason: string) => labelIn(PreflightReasonLabels, reason)

export const keyName = (keyId: string) => keyId.replace(/^comp-ed25519-/, '')
