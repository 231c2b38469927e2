// What is billed by the minute: phone calls, live calls and transcriptions.
import type { Named } from '@/core/api/common'
import type { PhoneUsageSummary } from '@/core/api/platform/billing'
import { formatCreditsLabel, formatPhoneDuration } from '@/core/rules/phone/amounts'
import { MeteredUsageCard } from '@/ui/console/metered-usage-card'
import { DataTable } from '@/ui/table/data-table'
import { PlatformAdminApi } from '../api'
import { useAnswer } from '../shared/hooks'
import { Figures, LoadState, SectionCard } from '../shared/widgets'
import { GrantReceiptDisclosure } from './grant-receipts'

export function PhoneUsagePanel({ company }: { company: Named }) {
  const loaded = useAnswer(PlatformAdminApi.phoneUsage, company.id)
  return (
    <SectionCard title="电话（按积分计费）">
      <LoadState of={loaded} loading="正在加载…" />
      {loaded.data && <PhoneUsage {...loaded.data.summary} />}
      <GrantReceiptDisclosure company={company} unit="minutes" />
    </SectionCard>
  )
}

function PhoneUsage({ creditsPerMinute, month, monthSeconds, monthCredits, wallet, byAgent }: PhoneUsageSummary) {
  const priced = creditsPerMinute !== null
  return (
    <>
      <Figures
        figures={{
          单价: priced ? `${creditsPerMinute} 积分/分` : '未定价',
          [`${month} 通话`]: formatPhoneDuration(monthSeconds),
          [`${month} 积分`]: priced ? formatCreditsLabel(monthCredits) : '不计费',
          钱包余额: wallet.enforced ? formatCreditsLabel(wallet.balanceCredits) : '无积分合同，不限',
        }}
      />
      <p className="kv-hint">
        {priced
          ? '按接通时长逐秒从企业钱包扣积分，不足 10 秒不收；积分在上方钱包发放。语音包分钟已停发。'
          : '未定价，不计费：电话照常可打，不从钱包扣积分，账本不写。价格在 G2 实测后另发一版价格表写定。'}
      </p>
      {byAgent.length > 0 && (
        <DataTable
          label="按员工的电话用量"
          rows={byAgent}
          rowKey={(row) => row.agentId}
          empty=""
          columns={[
            { key: 'agent', head: '员工', cell: (row) => row.name ?? row.agentId },
            { key: 'calls', head: '通数', numeric: true, cell: (row) => row.calls },
            {
              key: 'time',
              head: '时长',
              numeric: true,
              cell: (row) =>
                formatPhoneDuration(row.seconds) +
                (row.reservedSeconds ? `（通话中 ${formatPhoneDuration(row.reservedSeconds)}）` : ''),
            },
            {
              key: 'credits',
              head: '积分',
              numeric: true,
              cell: (row) => (priced ? formatCreditsLabel(row.credits) : null),
            },
          ]}
        />
      )}
    </>
  )
}

export function CompanyMeteredPanel({ companyId }: { companyId: string }) {
  const { data, error, reload } = useAnswer(PlatformAdminApi.metered, companyId)
  return (
    <MeteredUsageCard
      data={data}
      error={error}
      onRetry={reload}
      onEditQuota={(minutes, note) => PlatformAdminApi.setInterviewQuota(companyId, minutes, note).then(reload)}
    />
  )
}
