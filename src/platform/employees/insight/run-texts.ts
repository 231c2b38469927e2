import type { EmployeeRun, ReplayStep } from '@/core/api/platform/employees'
import { dateFormatter } from '@/core/format/time'
import { isFiniteNumber } from '@/core/rules/values'
import { formatQuantity, labelIn } from '../../shared/labels'

export const RunStatusLabels = {
  running: '进行中',
  completed: '完成',
  failed: '失败',
  skipped: '跳过',
  stalled: '卡住',
  cancelled: '已取消',
}
export const RunStepKindLabels = {
  input: '收到',
  event: '事件',
  model: '模型',
  tool: '工具',
  approval: '审批',
  connector: '企业系统',
  message: '发出',
}
const RunOutcomeLabels = {
  completed: '完成',
  failed: '失败',
  unfinished: '未结束',
  ok: '成功',
  error: '出错',
  denied: '被拒',
  pending: '进行中',
  pending_approval: '待审批',
  approved: '已批准',
  rejected: '被拒绝',
  expired: '已过期',
  cancelled: '已取消',
}

const timeOfDay = dateFormatter({ timeStyle: 'medium' })
export const formatStepTime = (time: string) => timeOfDay(time, 'zh-CN')

export function formatMsDuration(milliseconds: number | null): string {
  if (milliseconds === null) return '—'
  if (milliseconds < 1000) return `${milliseconds} 毫秒`
  const seconds = Math.round(milliseconds / 1000)
  return seconds < 60 ? `${seconds} 秒` : `${Math.floor(seconds / 60)} 分 ${seconds % 60} 秒`
}

export function formatRunUsage({
  usageStatus,
  inputTokens,
  outputTokens,
  costUsd,
  costEstimated,
}: EmployeeRun): string {
  if (usageStatus === 'unmeasured') return '未计量'
  const estimated = costEstimated || usageStatus === 'estimated'
  return `${formatQuantity(inputTokens)} / ${formatQuantity(outputTokens)} · $${costUsd.toFixed(4)}${estimated ? '（估算）' : ''}`
}

const runOutcomeLabel = (outcome: string | undefined) => outcome && labelIn(RunOutcomeLabels, outcome)
const took = (milliseconds: unknown) => isFiniteNumber(milliseconds) && formatMsDuration(milliseconds)

export function stepFacts({ kind, detail }: ReplayStep): (string | false | undefined)[] {
  switch (kind) {
    case 'model':
      return [
        detail.measured === false
          ? '用量未计量'
          : `入 ${formatQuantity(detail.inputTokens ?? 0)} / 出 ${formatQuantity(detail.outputTokens ?? 0)}`,
        took(detail.latencyMs),
        detail.finishReason && `结束原因 ${detail.finishReason}`,
      ]
    case 'tool':
    case 'connector':
      return [
        runOutcomeLabel(detail.status ?? detail.outcome),
        took(detail.durationMs ?? detail.latencyMs),
        detail.errorCode && `错误 ${detail.errorCode}`,
      ]
    case 'approval':
      return [runOutcomeLabel(detail.status), detail.summary]
    case 'input':
    case 'message':
      return [detail.conversation && `在「${detail.conversation}」`]
    default:
      return []
  }
}
