import { dateFormatter, type Time } from '@/core/format/time'
import { lookUp } from '@/core/rules/values'

/** What a table doesn't know is shown as it came. */
export const labelIn = (table: Record<string, string>, key: string) => lookUp(table, key) ?? key

export const ContractStatusLabels = { active: '生效', suspended: '暂停', ended: '已结束' }

const STATUS_LABELS = {
  ...ContractStatusLabels,
  online: '在线',
  standby: '休眠待命',
  offline: '离线',
  busy: '忙碌',
  retired: '已下线',
  deprecated: '已停用',
  draft: '草稿',
  paused: '已暂停',
}
export const statusLabel = (status: string | null | undefined) => labelIn(STATUS_LABELS, status ?? '未签约')

const LOCATIONS = {
  vps: '平台托管电脑',
  hosted_byoa: '平台托管电脑',
  local: '客户自有电脑',
  local_byoa: '客户自有电脑',
  cloud: '云端运行环境',
}
export const runtimeLocationLabel = (kind: string | null | undefined) => lookUp(LOCATIONS, kind) ?? '未分配'

export const memberRoleLabel = (role: string) => labelIn({ owner: '负责人', admin: '管理员', member: '成员' }, role)

export const EngineLabels = {
  tvh: 'TVH',
  claude: 'Claude Code',
  codex: 'Codex',
  grok: 'Grok Build',
  antigravity: 'Antigravity CLI',
  managed: '珂沃',
}

export const ChannelOperationLabels = {
  wechat: { query: '查询', export: '导出', send: '发送' },
  phone: { call: '打电话', use: '操作手机' },
}

function chineseDateTime(timeZone?: string) {
  const format = dateFormatter({ dateStyle: 'short', timeStyle: 'medium', timeZone })
  return (time: Time | null | undefined) => (time && format(time, 'zh-CN')) || '—'
}

/** In the device's time zone. */
export const formatDateTime = chineseDateTime()
export const formatBeijingTime = chineseDateTime('Asia/Shanghai')

export const formatQuantity = (amount: number | string) => Number(amount).toLocaleString('zh-CN')

export const formatYuan = (amount: number | string | null) =>
  amount === null ? '—' : `¥${Number(amount).toLocaleString('zh-CN', { maximumFractionDigits: 4 })}`

export const bracketed = (text: string | null | undefined) => (text ? `（${text}）` : '')
