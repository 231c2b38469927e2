import type { ReactNode } from 'react'
import type { EmployeeHealth, HealthLevel } from '@/core/api/platform/employees'
import { Badge } from '@/ui/badge'
import { ProgressBar } from '@/ui/progress-bar'
import { PlatformAdminApi } from '../../api'
import { useLoad } from '../../shared/hooks'
import { formatDateTime, formatQuantity } from '../../shared/labels'
import { LoadState, RefreshButton } from '../../shared/widgets'
import { formatStepTime } from './run-texts'

const HealthLevels = {
  ok: { label: '正常', tone: 'green' },
  warn: { label: '接近上限', tone: 'amber' },
  overflow: { label: '已超限', tone: 'red' },
} as const

const formatHealthPercent = (ratio: number) => `${Math.min(999, Math.round(ratio * 100))}%`
const formatSuccessRate = (rate: number | null) => (rate === null ? '暂无运行' : `${(rate * 100).toFixed(1)}%`)
const firstThree = (names: string[]) => names.slice(0, 3).join('、')

const HealthLevelBadge = ({ level }: { level: HealthLevel }) => (
  <Badge tone={HealthLevels[level].tone}>{HealthLevels[level].label}</Badge>
)
const HealthLevelBar = ({ ratio, level }: { ratio: number; level: HealthLevel }) => (
  <ProgressBar percent={Math.round(ratio * 100)} tone={HealthLevels[level].tone} />
)

export function HealthRadar({ agentId }: { agentId: string }) {
  const loaded = useLoad(() => PlatformAdminApi.employeeHealth(agentId), [agentId])
  const health = loaded.data
  if (loaded.error || !health) return <LoadState of={loaded} loading="正在加载健康度雷达…" />
  return (
    <>
      <div className="kv-actions">
        <b className="kv-label">综合状态</b>
        <HealthLevelBadge level={health.overall} />
        <span className="kv-hint grow">采样于 {formatStepTime(health.measuredAt)}</span>
        <RefreshButton {...loaded} />
      </div>
      <HealthCards health={health} />
    </>
  )
}

const HealthCard = ({ title, level, children }: { title: string; level?: HealthLevel; children: ReactNode }) => (
  <section>
    <h3 className="kv-entry-title kv-row-title">
      {title}
      {level && <HealthLevelBadge level={level} />}
    </h3>
    {children}
  </section>
)

function HealthCards({
  health: { standingRules: rules, skillIndex: index, learning, runs30d: runs },
}: {
  health: EmployeeHealth
}) {
  const { droppedRules: dropped, truncatedRules: cut } = rules
  return (
    <div className="kv-health">
      <HealthCard title="常驻企业规则水位" level={rules.status}>
        <p>{`${formatQuantity(rules.totalChars)} / ${formatQuantity(rules.maxChars)} 字（${formatHealthPercent(rules.usageRatio)} · ${rules.ruleCount} 条）`}</p>
        <HealthLevelBar ratio={rules.usageRatio} level={rules.status} />
        {dropped.length > 0 && (
          <p className="kv-text-amber">{`已挤掉 ${dropped.length} 条：${firstThree(dropped)}${dropped.length > 3 ? '…' : ''}`}</p>
        )}
        {cut.length > 0 && <p className="kv-text-amber">单条截断：{firstThree(cut)}</p>}
      </HealthCard>
      <HealthCard title="技能唤醒索引预算" level={index.status}>
        <p>{`总计 ${index.totalCount} / ${index.totalMax} 条（已挂能力包 ${index.mountedPackCount} 个）`}</p>
        <HealthLevelBar ratio={index.totalMax && index.totalCount / index.totalMax} level={index.status} />
        <p className="kv-hint">{`非学习 ${index.nonLearnedCount}/${index.nonLearnedMax} · 工作法 ${index.learnedCount}/${index.learnedMax}`}</p>
      </HealthCard>
      <HealthCard title="工作法学习闭环">
        <p>{`生效 ${learning.activeWorkMethods} 份 · 累计读取 ${learning.totalReads} 次`}</p>
        <p className="kv-hint">{`待审候选 ${learning.pendingCandidates} 张 · 未确认作废通知 ${learning.unackedNotices} 条`}</p>
        <p className="kv-hint">最近读取：{learning.lastReadAt ? formatDateTime(learning.lastReadAt) : '尚无记录'}</p>
      </HealthCard>
      <HealthCard title="近 30 天运行可靠性">
        <p>{`成功率 ${formatSuccessRate(runs.successRate)}（共 ${runs.total} 次）`}</p>
        <p className="kv-hint">{`成功 ${runs.succeeded} · 失败/卡住 ${runs.failed} · 取消 ${runs.cancelled}`}</p>
        <p className="kv-hint">审批拒签：{runs.approvalRejected30d} 次</p>
      </HealthCard>
    </div>
  )
}
