import { useState } from 'react'
import type { BlueprintQualityReport } from '@/core/api/platform/rollout'
import { MIN_RUNS_FOR_RATES, QualityRanges } from '@/core/rules/platform/rollout'
import { InfoNote } from '@/ui/info-note'
import { Toolbar } from '@/ui/page/page-head'
import { FilterChips } from '@/ui/segments'
import { EmptyState } from '@/ui/states'
import { type Column, DataTable } from '@/ui/table/data-table'
import { PlatformAdminApi } from '../api'
import { useAnswer } from '../shared/hooks'
import { formatDateTime, labelIn } from '../shared/labels'
import { lines, RecordTable } from '../shared/records'
import { LoadState, RefreshButton, Subsection } from '../shared/widgets'
import { FailureStageLabels, QUALITY_ROWS } from './quality-figures'

const RANGES = QualityRanges.map((days) => ({ key: String(days), label: `近 ${days} 天` }))

export function BlueprintQuality({ id }: { id: string }) {
  const [days, setDays] = useState('30')
  const report = useAnswer(PlatformAdminApi.blueprintQuality, id, Number(days))
  return (
    <>
      <Toolbar end={<RefreshButton {...report} />}>
        <FilterChips label="统计范围" choices={RANGES} value={days} onChange={setDays} />
      </Toolbar>
      <LoadState of={report} loading="正在加载…" />
      {report.data && <BlueprintQualityTable report={report.data} />}
    </>
  )
}

function BlueprintQualityTable({ report }: { report: BlueprintQualityReport }) {
  const { from, to, refreshedAt, versions, failures } = report
  if (versions.length === 0)
    return (
      <EmptyState>{`${from} 到 ${to} 没有记下这个模板的运行。2026-10-21 之前的运行没有记模板版本，不在这里。`}</EmptyState>
    )

  const thin = versions.filter(({ runs, skipped, running }) => runs - skipped - running < MIN_RUNS_FOR_RATES)
  const columns: Column<(typeof QUALITY_ROWS)[number]>[] = [
    { key: 'label', head: '指标', cell: ({ label, hint }) => lines(<b>{label}</b>, hint) },
    ...versions.map((stats) => ({
      key: `v${stats.version}`,
      head: <div className="py-1">{lines(<b>v{stats.version}</b>, `${stats.firstDay} 起`)}</div>,
      phoneLabel: `v${stats.version}`,
      numeric: true,
      cell: (row: (typeof QUALITY_ROWS)[number]) => row.text(stats),
    })),
  ]
  const refreshed = refreshedAt ? `，数据更新于 ${formatDateTime(refreshedAt)}` : ''

  return (
    <>
      <p className="kv-hint">
        {`${from} 到 ${to}（北京时间）${refreshed}。 比率不算跳过和进行中的运行；看具体某次怎么做的，去员工的「工作回放」。`}
      </p>
      <RecordTable label="运行质量" columns={columns} rows={QUALITY_ROWS} rowKey={({ label }) => label} empty="" />
      {thin.length > 0 && (
        <InfoNote tone="warn">
          {`${thin.map(({ version }) => `v${version}`).join('、')} 有效运行少于 ${MIN_RUNS_FOR_RATES} 次，比率仅供参考。`}
        </InfoNote>
      )}
      <Subsection title="常见失败" hint={failures.length === 0 && '这段时间没有失败记录。'}>
        {versions.map(({ version }) => {
          const rows = failures.filter((failure) => failure.version === version)
          return (
            rows.length > 0 && (
              <div key={version}>
                <h4 className="kv-label">v{version}</h4>
                <DataTable
                  label={`v${version} 的常见失败`}
                  rows={rows}
                  rowKey={({ source, reason }) => `${source}:${reason}`}
                  empty=""
                  columns={[
                    {
                      key: 'stage',
                      head: '环节',
                      width: 120,
                      cell: ({ source }) => labelIn(FailureStageLabels, source),
                    },
                    { key: 'reason', head: '原因', cell: ({ reason }) => <code>{reason}</code> },
                    { key: 'count', head: '次数', numeric: true, cell: (row) => `${row.failures} 次` },
                  ]}
                />
              </div>
            )
          )
        })}
      </Subsection>
      <p className="kv-hint">
        「运行停在」是失败或卡住的运行当时所在的那一步。「工具」按工具类别（电脑上报）或工具名（云端运行）和结果归类：failed
        是失败，unfinished 是员工这一轮结束时还没收尾。企业系统的调用不带运行编号，算在该员工当时最近一次运行的版本上。
      </p>
    </>
  )
}
