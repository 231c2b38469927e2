import { useState } from 'react'
import type { EmployeeRun, EmployeeRunsPage } from '@/core/api/platform/employees'
import { usePagedResource } from '@/core/paged-resource'
import { Button } from '@/ui/button'
import { InfoNote } from '@/ui/info-note'
import { PlatformAdminApi } from '../../api'
import { describeLoadError } from '../../shared/hooks'
import { formatDateTime, labelIn } from '../../shared/labels'
import { alarm, muted, RecordTable } from '../../shared/records'
import { ErrorBanner, SmallButton, StatusLine } from '../../shared/widgets'
import { RunReplay } from './run-replay'
import { formatMsDuration, formatRunUsage, RunStatusLabels } from './run-texts'

function statusCell({ status, failed }: EmployeeRun) {
  const label = labelIn(RunStatusLabels, status)
  return failed || status === 'stalled' ? alarm(label) : label
}

export function EmployeeRunsPanel({ agentId }: { agentId: string }) {
  const pages = usePagedResource<EmployeeRunsPage>(
    `employee-runs:${agentId}`,
    (last) => PlatformAdminApi.employeeRuns(agentId, last?.nextBefore ?? undefined),
    ({ nextBefore }) => nextBefore,
  )
  const [runId, setRunId] = useState<string | null>(null)
  /** The list comes back at the run that was looked into. */
  const [leftId, setLeftId] = useState<string | null>(null)
  const newest = pages.data?.at(-1)

  function goBack() {
    setLeftId(runId)
    setRunId(null)
  }

  if (runId) return <RunReplay agentId={agentId} runId={runId} onBack={goBack} />
  if (pages.error) return <ErrorBanner error={describeLoadError(pages)} />
  if (!pages.data || !newest) return <StatusLine loading>正在加载运行记录…</StatusLine>

  const { access } = newest
  return (
    <div className="kv-section">
      <WorkProcessAccessNotice access={access} />
      <RecordTable
        label="运行记录"
        rows={pages.data.flatMap(({ rows }) => rows)}
        rowKey={({ id }) => id}
        empty="还没有运行记录（运行记录保留 30 天）。"
        columns={[
          { key: 'start', head: '开始', cell: (run) => formatDateTime(run.startedAt) },
          { key: 'status', head: '状态', cell: statusCell },
          {
            key: 'template',
            head: '模板版本',
            cell: (run) =>
              run.blueprintId ? (
                <span className="whitespace-nowrap">
                  {run.blueprintId} v{run.blueprintVersion}
                </span>
              ) : (
                muted('未记录')
              ),
          },
          { key: 'item', head: '工作项', cell: (run) => run.workItemId && <code>{run.workItemId}</code> },
          {
            key: 'took',
            head: '耗时',
            cell: (run) => <span className="whitespace-nowrap">{formatMsDuration(run.durationMs)}</span>,
          },
          { key: 'usage', head: '模型用量（入 / 出 · 成本）', phoneLabel: '模型用量', cell: formatRunUsage },
          {
            key: 'open',
            cell: (run) => (
              <SmallButton
                autoFocus={run.id === leftId}
                disabled={!access.granted}
                title={access.granted ? undefined : '企业未授权'}
                onClick={() => setRunId(run.id)}
              >
                查看过程
              </SmallButton>
            ),
          },
        ]}
      />
      {pages.hasMore && (
        <Button className="justify-self-start" busy={pages.loading} onClick={pages.loadMore}>
          {pages.loading ? '加载中…' : '更早的运行'}
        </Button>
      )}
      <p className="kv-hint">2026-10-21 之前的运行没有记下模板版本，显示「未记录」。</p>
    </div>
  )
}

function WorkProcessAccessNotice({ access: { granted, answered, updatedAt } }: Pick<EmployeeRunsPage, 'access'>) {
  return granted ? (
    <p className="kv-hint">
      {`企业已允许珂沃运维查看工作过程${updatedAt ? `（${formatDateTime(updatedAt)} 起）` : ''}。每打开一次运行，都会记入该企业的操作日志，企业管理员看得到。`}
    </p>
  ) : (
    <InfoNote role="status" tone="warn">
      {answered ? '企业已关闭「允许珂沃运维查看工作过程」' : '企业尚未授权珂沃运维查看工作过程'}
      ，只能看到运行的数字。需要排查时，请企业管理员在「管理 → 权限」里打开。
    </InfoNote>
  )
}
