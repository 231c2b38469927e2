import { useState } from 'react'
import type { BlueprintEmployeeRow } from '@/core/api/platform/rollout'
import { pinnedElsewhereEmployees } from '@/core/rules/platform/rollout'
import { Button } from '@/ui/button'
import type { Column } from '@/ui/table/data-table'
import { lines, muted, RecordTable } from '../../shared/records'
import { EmployeeLink, ErrorBanner, SmallButton, StatusLine, Subsection } from '../../shared/widgets'
import { UpgradeRecords } from './upgrade-records'
import { type UpgradeBatchProps, useUpgradeBatch } from './use-upgrade-batch'

const payerOf = ({ managedBy, providerProfile }: BlueprintEmployeeRow) =>
  managedBy === 'customer' ? '企业自管' : providerProfile === 'kovra-managed' ? '平台模型' : '客户自有模型'

const COLUMNS: Column<BlueprintEmployeeRow>[] = [
  { key: 'company', head: '企业', cell: (row) => row.companyName },
  { key: 'employee', head: '员工', cell: (row) => lines(<EmployeeLink {...row} />, payerOf(row)) },
  {
    key: 'version',
    head: '版本',
    cell: (row) => lines(`v${row.version}`, row.pinnedVersion && `企业锁定 v${row.pinnedVersion}`),
  },
  { key: 'computer', head: '电脑', cell: (row) => row.computerName ?? muted('未分配') },
]

export function UpgradeBatchPanel(props: UpgradeBatchProps) {
  const { target, onBatch } = props
  const state = useUpgradeBatch(props)
  const { employees, candidates, shown, pendingId, running } = state
  const [confirming, setConfirming] = useState(false)

  const heldBack = target ? pinnedElsewhereEmployees(employees.data?.employees ?? [], target).length : 0
  const unfinished = shown?.items.filter((item) => item.state === 'pending' || item.state === 'failed') ?? []
  const isCovered = ({ id }: BlueprintEmployeeRow) =>
    shown?.batch.targetVersion === target && unfinished.some(({ agentId }) => agentId === id)
  // What isn't known yet may well cover them all.
  const isSettled = running || !(employees.loading || state.list.loading || state.record.loading)
  const offersBatch = isSettled && !state.upgrading && !candidates.every(isCovered)
  const task = `逐个升级 ${candidates.length} 名员工到 v${target}`

  function start() {
    setConfirming(false)
    void state.runUpgradeBatch(null, 'pending')
  }
  function lookUpPending(requestId: string) {
    onBatch(requestId)
    state.reloadRecords()
  }

  return (
    <>
      <p className="kv-hint">
        逐人升级会保留员工改过的模板文件和同名自建文件。需要覆盖时，请在员工配置里逐项预览。仅平台托管且符合企业版本锁定的员工参与。
      </p>
      <ErrorBanner error={employees.error} onRetry={employees.reload} />
      {offersBatch && (
        <div className="kv-actions">
          {confirming && <span className="kv-label">确认{task}？</span>}
          <Button variant="primary" disabled={running} onClick={confirming ? start : () => setConfirming(true)}>
            {confirming ? '确认升级' : pendingId ? '使用原请求号重试建批' : task}
          </Button>
          {confirming && <Button onClick={() => setConfirming(false)}>取消</Button>}
        </div>
      )}
      <StatusLine>{heldBack > 0 && `${heldBack} 名员工的企业授权锁定在其他版本。`}</StatusLine>
      <StatusLine>{!target && '这个模板没有生效版本，不能升级员工。'}</StatusLine>
      <ErrorBanner error={state.error} />
      {pendingId && !running && (
        <div role="status" className="kv-note kv-note-warn kv-error-banner">
          <span>待核对的请求号 {pendingId}</span>
          <SmallButton onClick={() => lookUpPending(pendingId)}>查回记录</SmallButton>
        </div>
      )}
      <UpgradeRecords state={state} onBatch={onBatch} />
      <Subsection title="在用员工" hint={!employees.data && !employees.error && '正在加载员工…'}>
        {employees.data && (
          <RecordTable
            label="在用员工"
            columns={COLUMNS}
            rows={employees.data.employees}
            rowKey={({ id }) => id}
            empty="还没有员工使用这个模板。"
          />
        )}
      </Subsection>
    </>
  )
}
