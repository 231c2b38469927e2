import { useState } from 'react'
import type { CompanyDirectoryRow } from '@/core/api/platform/companies'
import { beijingDate, daysBetween } from '@/core/rules/billing/beijing-days'
import { directoryRowAlertSummary } from '@/core/rules/platform/alerts'
import { Button } from '@/ui/button'
import { Pager } from '@/ui/console/pager'
import { SearchField } from '@/ui/forms/search-field'
import { IconChevronRight, IconPlus } from '@/ui/icons'
import { PageHead, Toolbar } from '@/ui/page/page-head'
import { FilterChips } from '@/ui/segments'
import { type Column, DataTable } from '@/ui/table/data-table'
import { Directory } from '@/ui/table/directory'
import { Gauge } from '@/ui/table/gauge'
import { PlatformAdminApi } from '../api'
import { refreshOverviewAlerts } from '../overview/use-overview-alerts'
import { linkTo, navigateConsole } from '../routing/navigation'
import { type ConsoleRoute, companyRoute } from '../routing/route'
import { formatQuantity, statusLabel } from '../shared/labels'
import { lines, muted } from '../shared/records'
import { useDirectoryRoute } from '../shared/use-directory-route'
import { ErrorBanner, RefreshButton, StandingPill, StatusLine } from '../shared/widgets'
import { CompanyProvisionForm } from './provision-form'
import { ProvisionReceiptLookup } from './provision-receipts'

const COMPANIES_PAGE_SIZE = 25
const CompanyFilters = [
  { key: 'all', label: '全部' },
  { key: 'attention', label: '需要处理' },
  { key: 'expiring', label: '60 天内到期' },
  { key: 'unsigned', label: '待签约' },
]

function termCell({ status, periodEnd }: CompanyDirectoryRow) {
  if (!periodEnd) return muted('未配置合同')
  const days = daysBetween(beijingDate(), periodEnd)
  return lines(`至 ${periodEnd}`, `${statusLabel(status)} · ${days < 0 ? '已过期' : `还有 ${days} 天`}`)
}

function seatsCell({
  activeEmployees,
  usedSeats: used = activeEmployees,
  seatsTotal,
  seatsPlatformModel,
  exemptSteward,
}: CompanyDirectoryRow) {
  const note = `${exemptSteward ? `不含企业管家「${exemptSteward.name}」 · ` : ''}平台模型席位 ${seatsPlatformModel ?? '—'}`
  return (
    <Gauge
      value={`${used} / ${seatsTotal ?? '—'}`}
      percent={seatsTotal ? (used / seatsTotal) * 100 : undefined}
      note={note}
    />
  )
}

const COLUMNS: Column<CompanyDirectoryRow>[] = [
  {
    key: 'name',
    head: '企业',
    width: '20%',
    cell: ({ id, name, slug }) => (
      <a tabIndex={-1} className="kv-plain-link whitespace-normal wrap-anywhere" {...linkTo(companyRoute(id))}>
        <b>{name}</b>
        <small>{slug}</small>
      </a>
    ),
  },
  { key: 'state', head: '状态', cell: (row) => <StandingPill {...directoryRowAlertSummary(row, beijingDate())} /> },
  { key: 'term', head: '合同期', wideOnly: true, cell: termCell },
  { key: 'seats', head: '数字员工', phoneLabel: '员工', cell: seatsCell },
  {
    key: 'credits',
    head: '积分余额',
    phoneLabel: '积分',
    numeric: true,
    cell: ({ wallet }) =>
      wallet?.enforced ? formatQuantity(wallet.balanceCredits) : muted(wallet ? '未启用合同钱包' : '读取失败'),
  },
  {
    key: 'online',
    head: '电脑在线',
    numeric: true,
    wideOnly: true,
    cell: ({ computers }) => `${computers.online} / ${computers.total}`,
  },
  { key: 'open', wideOnly: true, cell: () => <IconChevronRight /> },
]

export function CompaniesPage({ route }: { route: ConsoleRoute }) {
  const list = useDirectoryRoute(route, CompanyFilters, 'all', COMPANIES_PAGE_SIZE, PlatformAdminApi.companyDirectory)
  const { data, error, loading, reload } = list
  const [drawer, setDrawer] = useState<'provision' | 'receipt' | null>(null)

  function closeDrawer() {
    setDrawer(null)
    reload()
  }
  function onProvisioned() {
    reload()
    refreshOverviewAlerts()
  }

  const head = (
    <>
      <PageHead
        title="企业"
        sub="点一行进入企业页。开通、权益、积分、电脑、员工都在企业页里做；企业只能由平台管理员在这里开通。"
      >
        <Button onClick={() => setDrawer('receipt')}>查开通回执</Button>
        <Button variant="primary" icon={<IconPlus />} onClick={() => setDrawer('provision')}>
          开通企业
        </Button>
      </PageHead>
      <Toolbar end={<RefreshButton loading={loading} reload={reload} />}>
        <SearchField
          label="搜索企业"
          placeholder="企业名称、标识或 ID"
          maxLength={200}
          value={list.search}
          onValueChange={list.onSearch}
        />
        <FilterChips
          label="按状态筛选"
          choices={CompanyFilters.map((filter) => ({ ...filter, count: data?.counts[filter.key] ?? '—' }))}
          value={list.filter}
          onChange={list.onFilter}
        />
      </Toolbar>
      <ErrorBanner error={error} onRetry={reload} />
    </>
  )
  const empty =
    data?.counts.all === 0 && !list.search.trim() ? '还没有企业，点「开通企业」可开通第一家。' : '没有符合条件的企业。'
  return (
    <Directory head={head} pager={<Pager page={data} loading={loading} onPage={list.onPage} />}>
      {(data || !error) && (
        <DataTable
          label="企业"
          columns={COLUMNS}
          rows={data?.rows ?? []}
          rowKey={(row) => row.id}
          empty={data ? empty : <StatusLine>正在加载企业…</StatusLine>}
          onOpen={({ id }) => navigateConsole(companyRoute(id))}
        />
      )}
      {drawer === 'provision' && <CompanyProvisionForm onProvisioned={onProvisioned} onClose={closeDrawer} />}
      {drawer === 'receipt' && <ProvisionReceiptLookup onClose={closeDrawer} />}
    </Directory>
  )
}
