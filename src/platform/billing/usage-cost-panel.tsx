import { useState } from 'react'
import type { UsageReconcileReport } from '@/core/api/platform/billing'
import { lastDays } from '@/core/rules/billing/beijing-days'
import { InfoNote } from '@/ui/info-note'
import { Segments } from '@/ui/segments'
import { DataTable } from '@/ui/table/data-table'
import { PlatformAdminApi } from '../api'
import type { CompanyTabProps } from '../company/use-company'
import { useAnswer } from '../shared/hooks'
import { formatQuantity, formatYuan } from '../shared/labels'
import { LoadState, SectionCard } from '../shared/widgets'
import { UsagePayerLabels, usageByAgent, usageByPayer } from './usage-sums'

const USAGE_RANGE_DAYS = ['7', '30', '90']

const unlessZero = (amount: string | null, format: (amount: string) => string) =>
  amount && Number(amount) ? format(amount) : null

export function UsageCostPanel({ companyId, detail }: CompanyTabProps) {
  const [days, setDays] = useState('30')
  const { from, to } = lastDays(Number(days))
  const payers = useAnswer(PlatformAdminApi.usage, companyId, from, to, 'billingOwner,usageCategory')
  const agents = useAnswer(PlatformAdminApi.usage, companyId, from, to, 'agent,billingOwner,usageCategory')
  const reconciled = useAnswer(PlatformAdminApi.reconcile, companyId, from, to)
  const nameOf = (id: string | null) =>
    id ? (detail.employees.find((each) => each.id === id)?.name ?? id) : '（公司级，如知识库）'
  const range = (
    <Segments
      label="时间范围"
      choices={USAGE_RANGE_DAYS.map((count) => ({ key: count, label: `近 ${count} 天` }))}
      value={days}
      onChange={setDays}
    />
  )

  return (
    <SectionCard title="用量与成本" extra={range}>
      <p className="kv-hint">
        {from} 至 {to}（北京时间）。成本是供应商刊例价；「平台代付 · 协作辅助」不扣客户积分，由席位费覆盖。
      </p>
      <LoadState of={payers} loading="正在加载用量…" />
      {payers.data && (
        <DataTable
          label="按付款方"
          rows={usageByPayer(payers.data.rows)}
          rowKey={(row) => row.payer}
          empty="这段时间没有模型调用。"
          columns={[
            { key: 'payer', head: '谁付', cell: (row) => UsagePayerLabels[row.payer] },
            { key: 'calls', head: '调用', numeric: true, cell: (row) => formatQuantity(row.calls) },
            { key: 'unmeasured', head: '未计量', numeric: true, cell: (row) => row.unmeasured || null },
            { key: 'cost', head: '供应商成本', numeric: true, cell: (row) => row.provider && formatYuan(row.provider) },
            {
              key: 'credits',
              head: '扣客户积分',
              numeric: true,
              cell: (row) => (row.payer === 'charged' ? formatQuantity(row.credits) : null),
            },
          ]}
        />
      )}
      <LoadState of={agents} />
      {agents.data && agents.data.rows.length > 0 && (
        <DataTable
          label="按数字员工"
          rows={usageByAgent(agents.data.rows)}
          rowKey={(row) => row.agentId ?? ''}
          empty=""
          columns={[
            { key: 'agent', head: '数字员工', cell: (row) => nameOf(row.agentId) },
            { key: 'calls', head: '调用', numeric: true, cell: (row) => formatQuantity(row.calls) },
            {
              key: 'paid',
              head: '平台代付成本',
              numeric: true,
              cell: (row) => unlessZero(row.platformPaid, formatYuan),
            },
            {
              key: 'credits',
              head: '扣客户积分',
              numeric: true,
              cell: (row) => unlessZero(row.credits, formatQuantity),
            },
            {
              key: 'own',
              head: '客户自带账号成本',
              numeric: true,
              cell: (row) => unlessZero(row.customerOwn, formatYuan),
            },
          ]}
        />
      )}
      <h3 className="kv-label-small">对账</h3>
      <LoadState of={reconciled} loading="正在对账…" />
      {reconciled.data && <Reconciliation {...reconciled.data} />}
    </SectionCard>
  )
}

function Reconciliation({ ok, mismatchedDays, comparedThrough, days, ...calls }: UsageReconcileReport) {
  const verdict = mismatchedDays ? `有 ${mismatchedDays} 天不一致` : '一致'
  const span = comparedThrough ? `（比到 ${comparedThrough}，今天和昨天还在汇总中）` : '（这段时间都还在汇总中）'
  const differing = days.filter(({ matches }) => !matches)
  return (
    <>
      <InfoNote role="status" tone={ok ? 'quiet' : 'alarm'}>
        {`${ok ? '一致：' : '有问题：'}每日汇总与逐笔账单${verdict}${span}； 待对账 ${calls.estimatedCalls} 条；付款方未知 ${calls.payerUnknownCalls} 条；未定价 ${calls.unpricedCalls} 条（多为客户自带账号，没有参考价，正常）。`}
      </InfoNote>
      {differing.length > 0 && (
        <DataTable
          label="不一致的日期"
          rows={differing}
          rowKey={(row) => row.day + row.currency}
          empty=""
          columns={[
            { key: 'day', head: '日期', cell: (row) => row.day },
            { key: 'ledger', head: '逐笔调用', numeric: true, cell: (row) => row.ledger.calls },
            { key: 'rollup', head: '汇总调用', numeric: true, cell: (row) => row.rollup.calls },
            { key: 'ledgerCost', head: '逐笔应收', numeric: true, cell: (row) => formatYuan(row.ledger.billableCost) },
            { key: 'rollupCost', head: '汇总应收', numeric: true, cell: (row) => formatYuan(row.rollup.billableCost) },
          ]}
        />
      )}
    </>
  )
}
