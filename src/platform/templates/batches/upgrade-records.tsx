import type { UpgradeBatch, UpgradeBatchItem } from '@/core/api/platform/rollout'
import { dotted } from '@/core/rules/lists'
import { Button } from '@/ui/button'
import { ChoiceField } from '@/ui/console/fields'
import { Pill } from '@/ui/console/pill'
import { describeError } from '../../shared/error-catalogue'
import { formatDateTime } from '../../shared/labels'
import { lines, RecordTable } from '../../shared/records'
import { EmployeeLink, LoadState, SectionCard, SmallButton, StandingPill, StatusLine } from '../../shared/widgets'
import type { UpgradeBatchState } from './use-upgrade-batch'

const UpgradeItemStateLabels = { pending: '待处理', succeeded: '已升级', failed: '失败', skipped: '已跳过' }
const TONES = { pending: 'amber', succeeded: 'green', failed: 'red', skipped: 'gray' } as const

export function UpgradeRecords({ state, onBatch }: { state: UpgradeBatchState; onBatch(batchId: string): void }) {
  const { list, record, shown, shownId, running } = state
  const { batches = [], nextBefore } = list.data ?? {}
  const choices = batches.map(
    ({ requestId, createdAt, targetVersion }) =>
      [requestId, dotted(formatDateTime(createdAt), `v${targetVersion}`, requestId.slice(-8))] as const,
  )
  if (shownId && !choices.some(([id]) => id === shownId)) choices.unshift([shownId, shownId])
  const tool = (label: string, onClick: () => void) => (
    <SmallButton variant="ghost" disabled={running} onClick={onClick}>
      {label}
    </SmallButton>
  )

  return (
    <section aria-label="升级批次记录">
      <SectionCard
        title="升级记录"
        extra={
          <>
            {state.before && tool('最新批次', () => state.setBefore(undefined))}
            {nextBefore && tool('更早批次', () => state.setBefore(nextBefore))}
            {tool('刷新记录', state.reloadRecords)}
          </>
        }
      >
        <LoadState of={list} loading="正在加载升级记录…" />
        {shownId && (
          <ChoiceField label="查看批次" value={shownId} choices={choices} disabled={running} onChange={onBatch} />
        )}
        <LoadState of={record} />
        {list.data && !shownId && <StatusLine>尚无升级记录。</StatusLine>}
        {shown && <ShownBatch shown={shown} state={state} />}
      </SectionCard>
    </section>
  )
}

function ShownBatch({ shown, state }: { shown: UpgradeBatch; state: UpgradeBatchState }) {
  const count = (wanted: UpgradeBatchItem['state']) => shown.items.filter((item) => item.state === wanted).length
  const runButton = (which: 'pending' | 'failed', label: string) =>
    count(which) > 0 && (
      <Button disabled={state.running || state.record.loading} onClick={() => state.runUpgradeBatch(shown, which)}>
        {label}
      </Button>
    )
  return (
    <>
      <p className="kv-hint">{`目标 v${shown.batch.targetVersion} · 请求号 ${shown.batch.requestId}`}</p>
      <div className="kv-actions">
        <p role="status" className="mr-auto">
          {`已升级 ${count('succeeded')} 名，失败 ${count('failed')} 名，已跳过 ${count('skipped')} 名，待处理 ${count('pending')} 名。`}
        </p>
        {runButton('pending', `继续处理 ${count('pending')} 名待处理员工`)}
        {runButton('failed', `仅重试 ${count('failed')} 名失败员工`)}
      </div>
      <UpgradeBatchItemsTable batch={shown} upgrading={state.upgrading} />
    </>
  )
}

function UpgradeBatchItemsTable({ batch, upgrading }: { batch: UpgradeBatch; upgrading?: string }) {
  const outcome = ({ agentId, state, keptFiles, message }: UpgradeBatchItem) =>
    lines(
      agentId === upgrading ? (
        <Pill tone="blue">正在预览和升级…</Pill>
      ) : (
        <StandingPill tone={TONES[state]} label={UpgradeItemStateLabels[state]} />
      ),
      keptFiles > 0 && `${keptFiles} 处文件冲突已保留员工的改动`,
      message && describeError(new Error(message)),
    )
  return (
    <RecordTable
      label="逐人升级结果"
      rows={batch.items}
      rowKey={({ agentId }) => agentId}
      empty="这一批里没有员工。"
      columns={[
        {
          key: 'employee',
          head: '企业 / 员工',
          cell: (item) =>
            lines(
              <EmployeeLink id={item.agentId} companyId={item.companyId} name={item.employeeName} />,
              item.companyName,
            ),
        },
        { key: 'from', head: '原版本', cell: ({ fromVersion }) => `v${fromVersion}` },
        { key: 'outcome', head: '结果', cell: outcome },
        { key: 'attempts', head: '执行次数', numeric: true, cell: ({ attempts }) => attempts },
      ]}
    />
  )
}
