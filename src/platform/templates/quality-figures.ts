import type { QualityVersionStats } from '@/core/api/platform/rollout'

type Figure = number | null | undefined
const known = (value: Figure, format: (value: number) => string) => (typeof value === 'number' ? format(value) : '—')

export const formatPercent = (ratio: Figure) => known(ratio, (value) => `${Number((value * 100).toFixed(1))}%`)

const formatDecimal = (figure: Figure, digits = 1) =>
  known(figure, (value) => value.toLocaleString(undefined, { maximumFractionDigits: digits }))

export const formatRunDuration = (ms: Figure) =>
  known(ms, (value) => {
    const seconds = Math.round(value / 1000)
    return seconds < 60 ? `${seconds} 秒` : `${(seconds / 60).toFixed(1)} 分`
  })

type Cost = Pick<QualityVersionStats, 'avgCostUsd' | 'costEstimated' | 'unmeasuredRuns'>

export function formatAvgRunCost({ avgCostUsd, costEstimated, unmeasuredRuns }: Cost): string {
  if (typeof avgCostUsd !== 'number') return unmeasuredRuns > 0 ? '未计量' : '—'
  return `$${avgCostUsd.toFixed(4)}${costEstimated ? '（估算）' : ''}`
}

export const FailureStageLabels = { run: '运行停在', model: '模型调用', connector: '企业系统', tool: '工具' }

export const QUALITY_ROWS: { label: string; hint?: string; text(stats: QualityVersionStats): string }[] = [
  {
    label: '运行次数',
    hint: '含跳过（没事可做）与进行中',
    text: (s) => `${s.runs.toLocaleString()}（跳过 ${s.skipped}，进行中 ${s.running}）`,
  },
  { label: '涉及', text: (s) => `${s.companies} 家企业 · ${s.employees} 名员工` },
  { label: '完成率', text: (s) => `${formatPercent(s.successRate)}（${s.completed}）` },
  { label: '失败 / 卡住', text: (s) => `${formatPercent(s.failureRate)}（${s.failed} / ${s.stalled}）` },
  { label: '被人停下', text: (s) => `${formatPercent(s.stopRate)}（${s.cancelled}）` },
  {
    label: '审批被拒',
    text: (s) => `${formatPercent(s.approvalRejectRate)}（${s.approvalsRejected} / ${s.approvalsRequested}）`,
  },
  { label: '平均耗时', text: (s) => formatRunDuration(s.avgDurationMs) },
  { label: '平均工具调用', text: (s) => formatDecimal(s.avgToolCalls) },
  {
    label: '平均模型用量',
    hint: '入 / 出 token，只算能计量的运行',
    text: (s) => `${formatDecimal(s.avgInputTokens, 0)} / ${formatDecimal(s.avgOutputTokens, 0)}`,
  },
  { label: '平均成本', text: formatAvgRunCost },
  { label: '未计量的运行', text: (s) => String(s.unmeasuredRuns) },
]
