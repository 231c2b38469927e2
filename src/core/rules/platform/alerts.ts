// What about a company needs an operator. The directory, the company's page and the server's overview all ask here.
import type { Day } from '../../api/common'
import type {
  AttentionRecord,
  CompanyAlert,
  CompanyDirectoryRow,
  NamedAlert,
  OfflineComputer,
  PlatformCompanyDetail,
  WalletGlance,
} from '../../api/platform/companies'
import { daysBetween, formatBeijingShort } from '../billing/beijing-days'
import { sumOf } from '../lists'
import { activeEmployees, employeesBehind, isComputerOnline, pairedComputers } from './company-detail'

const SEVERITIES = ['red', 'amber', 'blue']

export const bySeverity = (a: CompanyAlert, b: CompanyAlert) =>
  SEVERITIES.indexOf(a.severity) - SEVERITIES.indexOf(b.severity)

export function expiryTone(daysLeft: number) {
  if (daysLeft <= 14) return 'red'
  return daysLeft <= 30 ? 'amber' : 'gray'
}

const AT_COMPUTERS = { tab: 'computers', actionLabel: '查看电脑' } as const
const atTerms = (actionLabel: string) => ({ tab: 'overview', action: 'terms', actionLabel }) as const

function runtimeAttentionAlerts(records: readonly AttentionRecord[]): CompanyAlert[] {
  return records.map(({ kind, computerId, name, employees, reported, expected, ...record }) => {
    const since = `自 ${formatBeijingShort(record.since)}（北京时间）起`
    const [severity, short, body] =
      kind === 'employees_offline'
        ? ([
            'red',
            '员工离线',
            `电脑显示在线，但上面 ${employees} 名员工${since}没有连上服务端，可能是运行环境升级失败后被停住。先看这台电脑上的珂沃桌面版。`,
          ] as const)
        : ([
            'amber',
            '运行环境落后',
            `上报 ${reported ?? '未知'}，应为 ${expected ?? '最新'}，${since}一直没升上来。`,
          ] as const)
    return { severity, short, title: `${short}：${name}`, body, objectId: computerId, ...AT_COMPUTERS }
  })
}

function offlineComputerAlerts(computers: readonly OfflineComputer[]): CompanyAlert[] {
  const groups = [computers.filter(({ employees }) => employees > 0), computers.filter(({ employees }) => !employees)]
  return groups.flatMap((devices): CompanyAlert[] => {
    const [first, second] = devices
    if (!first) return []
    const stopped = sumOf(devices, ({ employees }) => employees)
    const which = second
      ? { title: `${devices.length} 台电脑离线`, devices }
      : { title: `电脑离线：${first.name}`, objectId: first.id }
    const body = stopped ? `有 ${stopped} 名员工无法工作。` : '这些电脑当前没有员工。'
    return [{ severity: stopped ? 'red' : 'amber', short: '电脑离线', body, ...which, ...AT_COMPUTERS }]
  })
}

type Standing = Pick<
  CompanyDirectoryRow,
  'status' | 'periodEnd' | 'ownerClaimed' | 'pendingOwnerEmail' | 'wallet' | 'attention' | 'employeesBehind'
> & { offline: OfflineComputer[] }

function contractAlert({ status, periodEnd }: Standing, today: Day, advice: string): CompanyAlert | undefined {
  if (!status) {
    const body = '席位不受合同限制，平台模型也不会被余额拦截，并且无法发放积分。'
    return { severity: 'blue', short: '待签约', title: '合同权益未填写', body, ...atTerms('补写权益') }
  }
  if (status !== 'active') {
    const [short, title] = status === 'ended' ? ['合同已结束', '合同已结束'] : ['合同暂停', '合同已暂停']
    const body = `合同状态只作记录，不会自动停掉员工或平台模型${advice}。`
    return { severity: 'amber', short, title, body, ...atTerms('编辑权益') }
  }
  const days = periodEnd ? daysBetween(today, periodEnd) : Infinity
  const severity = expiryTone(days)
  if (severity === 'gray') return
  const [short, title] = days < 0 ? ['合同已过期', '合同已过期'] : [`${days} 天后到期`, `合同 ${days} 天后到期`]
  return { severity, short, title, body: `合同期至 ${periodEnd}，需要续约或安排停用。`, ...atTerms('编辑权益') }
}

function ownerAlert({ status, ownerClaimed, pendingOwnerEmail }: Standing): CompanyAlert | undefined {
  if (!status || ownerClaimed) return
  const body = pendingOwnerEmail ? `${pendingOwnerEmail} 还没有登录认领。` : '还没有填写负责人邮箱。'
  return { severity: 'amber', short: '负责人未认领', title: '负责人还没认领', body, ...atTerms('查看负责人') }
}

function walletAlert({ wallet }: Standing): CompanyAlert | undefined {
  if (!wallet?.enforced || wallet.status === 'ok') return
  const atGrant = { tab: 'billing', action: 'grant', actionLabel: '发放积分' } as const
  if (wallet.status === 'exhausted') {
    const body = '平台模型的新请求已暂停，补充积分后恢复。'
    return { severity: 'red', short: '积分用尽', title: '积分已用尽', body, ...atGrant }
  }
  const body = `可用积分 ${Number(wallet.balanceCredits).toLocaleString('zh-CN')}。`
  return { severity: 'amber', short: '余额不足', title: '积分余额不足 20%', body, ...atGrant }
}

function behindAlert({ employeesBehind: count }: Standing): CompanyAlert | undefined {
  if (!count) return
  const texts = {
    short: '有旧版本员工',
    title: `${count} 名员工在旧版本`,
    body: '可以在员工配置里预览并升级到最新生效版本。',
  }
  return { severity: 'blue', ...texts, tab: 'employees', actionLabel: '查看员工' }
}

const alertsOf = (standing: Standing, today: Day, advice = '') =>
  [
    contractAlert(standing, today, advice),
    ownerAlert(standing),
    walletAlert(standing),
    ...offlineComputerAlerts(standing.offline),
    ...runtimeAttentionAlerts(standing.attention),
    behindAlert(standing),
  ]
    .filter((alert) => alert !== undefined)
    .sort(bySeverity)

export const companyAlerts = (row: CompanyDirectoryRow, today: Day): NamedAlert[] =>
  alertsOf({ ...row, offline: row.computers.offline }, today).map((alert) => ({
    ...alert,
    companyId: row.id,
    companyName: row.name,
  }))

/** `wallet` and `latest` are `null` while they aren't known. */
export function standingOf(
  detail: PlatformCompanyDetail,
  wallet: WalletGlance | null,
  latest: Map<string, number> | null,
) {
  const { entitlement, company, attention } = detail
  const staffOn = (id: string) => activeEmployees(detail).filter(({ computerId }) => computerId === id).length
  return {
    status: entitlement?.status ?? null,
    periodEnd: entitlement?.periodEnd ?? null,
    ownerClaimed: Boolean(company.ownerUserId),
    pendingOwnerEmail: entitlement?.pendingOwnerEmail ?? null,
    wallet,
    attention,
    employeesBehind: latest ? employeesBehind(detail, latest).length : 0,
    offline: pairedComputers(detail)
      .filter((computer) => !isComputerOnline(computer))
      .map(({ id, name }) => ({ id, name, employees: staffOn(id) })),
  } satisfies Standing
}

export const companyDetailAlerts = (
  detail: PlatformCompanyDetail,
  wallet: WalletGlance | null,
  latest: Map<string, number> | null,
  today: Day,
) => alertsOf(standingOf(detail, wallet, latest), today, '；需要时手动停用员工、调整开关')

export const needsAction = ({ severity }: CompanyAlert) => severity !== 'blue'

export function alertSummary(alerts: readonly CompanyAlert[], hasEntitlement: boolean) {
  const counted = alerts.filter(needsAction)
  const [first] = counted
  const count = counted.length
  if (first) return { tone: first.severity, label: count > 1 ? `${first.short} 等 ${count} 项` : first.short, count }
  return hasEntitlement
    ? ({ tone: 'green', label: '正常', count } as const)
    : ({ tone: 'gray', label: '待签约', count } as const)
}

export const directoryRowAlertSummary = (row: CompanyDirectoryRow, today: Day) =>
  alertSummary(companyAlerts(row, today), row.status !== null)
