// What operators call an employee's engine, models, tools and tokens.
import type { GatewayTokenState } from '@/core/api/platform/employees'
import { formatMonthDayClock } from '@/core/format/time'
import { isCompatibilityEngine, supportsModelPin } from '@/core/rules/platform/model-pins'
import { EngineLabels, labelIn } from '../shared/labels'

export const ModelSourceLabels = { platform: '平台模型（扣公司积分）', byok: '企业自备模型' }
export const EffortLabels = {
  none: '无',
  minimal: '极低',
  low: '低',
  medium: '中',
  high: '高',
  xhigh: '特高',
  max: '最高',
}

export const ToolLabels = {
  bash: '命令行',
  web: '联网搜索',
  image: '生成图片',
  browser: '浏览器',
  memory: '服务端记忆',
  wechat: '微信',
  phone: '电话和手机',
}

export const ToolFlagRequirements = {
  wechat: { flag: 'kovra_wechat', off: '企业尚未开启微信电脑能力' },
  phone: { flag: 'kovra_phone', off: '企业尚未开启电话能力' },
} as const

export const ModelRuntimeIssueLabels = {
  upgrade_required: {
    label: '运行环境不支持固定模型，未列入员工名单',
    help: '目标电脑最近一次领取名单时未声明支持固定配置。请升级这台电脑的珂沃运行环境并重启，或把主模型和思考等级恢复为默认后保存。',
  },
  awaiting_report: {
    label: '等待电脑上报运行环境',
    help: '电脑上报可用引擎并领取员工名单后，再刷新确认固定配置的状态。',
  },
  computer_offline: { label: '目标电脑离线', help: '请先连接目标电脑，等运行环境重新上报后刷新。' },
  computer_unavailable: { label: '缺少有效的目标电脑', help: '请选择已接入且允许该引擎运行的电脑，再保存配置。' },
  engine_unavailable: {
    label: '电脑未上报此引擎可运行',
    help: '请在「电脑」检查引擎的安装和阻止原因，重新识别引擎后刷新。',
  },
}

export const describeEngine = (engine: string | null | undefined) =>
  engine ? labelIn(EngineLabels, engine) : '未知引擎'

export function engineRiskText(engine: string): string {
  if (isCompatibilityEngine(engine))
    return '兼容档须单独确认风险，只能用于分配给该员工的专用物理电脑或员工虚拟机。模板须保留 bash。引擎不经沙箱，能读写系统账号可访问的文件（含珂沃设备凭据）。员工虚拟机可访问公网，默认阻断企业内网。专用物理电脑可能访问企业内网。兼容档不提供企业知识库或企业连接。'
  return supportsModelPin(engine)
    ? '企业共用电脑上的命令在沙箱内执行，不能联网。在员工专用电脑或员工虚拟机上，命令可以联网，访问范围由电脑的网络规则决定。可用企业知识库和已授权的企业连接。'
    : ''
}

export function phoneExclusionNote(excluded: readonly string[] = []): string | null {
  const lacks = (ability: string) => excluded.includes(ability) || excluded.includes('*')
  if (lacks('use')) return lacks('call') ? '模板排除了电话和手机' : '只能打电话：模板排除了「操作手机」'
  return lacks('call') ? '只能操作手机：模板排除了「打电话」' : null
}

const formatMonthDayTime = (time: string) => formatMonthDayClock(time, 'zh-CN')

export function gatewayTokenSummary(tokens: GatewayTokenState | undefined) {
  if (!tokens) return null
  const { live, expiresAt, lastUsedAt, lastIp, foreignSourceAt } = tokens
  const expiry = expiresAt ? `${formatMonthDayTime(expiresAt)} 到期` : '含不过期的旧令牌（运行环境升级后改为自动换新）'
  const parts = [
    live === 0 ? '没有有效令牌（下一轮会重新领取）' : `有效令牌 ${live} 张，${expiry}`,
    lastUsedAt && `最近使用 ${formatMonthDayTime(lastUsedAt)}${lastIp ? `（${lastIp}）` : ''}`,
    foreignSourceAt &&
      `${formatMonthDayTime(foreignSourceAt)} 有从别的地址使用的记录，见操作日志；不是预期的话请吊销令牌`,
  ]
  return { text: parts.filter(Boolean).join('；'), warn: Boolean(foreignSourceAt) }
}

export const connectorTokenForeignNote = (at: string) =>
  `连接器令牌：${formatMonthDayTime(at)} 有从别的地址使用的记录（出口 IP 变更），见操作日志；不是预期的话请在「连接器」作废令牌`
