import { useRef, useState } from 'react'
import type { LlmTenantRow } from '@/core/api/platform/llm-usage'
import { useBaseTranslate, useLocaleCode } from '@/core/i18n'
import { dotted } from '@/core/rules/lists'
import { usePoll } from '@/core/use-poll'
import { IconButton } from '@/ui/button'
import { Combobox } from '@/ui/forms/combobox'
import { SearchField } from '@/ui/forms/search-field'
import { Select } from '@/ui/forms/select'
import { IconRefresh } from '@/ui/icons'
import { PageHead, Toolbar } from '@/ui/page/page-head'
import { Segments } from '@/ui/segments'
import type { Sort } from '@/ui/table/data-table'
import { type ObservabilityScope, OpsAdminApi } from '../api/ops'
import { ConsoleView, StatusLine } from '../shared/widgets'
import { type DrillTarget, ObservabilityDrill } from './drill'
import { amountOf, formatAmountOf, formatCount, type Unit } from './figures'
import { ReadState, useRead } from './parts'
import { CacheHealthPanel, CostTrendCard, HeroCards } from './report-cards'
import { AgentSpendTable, DaemonVersionTable, PurposeTable } from './spend-tables'
import './observability.css'

const WindowOptions = [
  { key: '1', label: '24h' },
  { key: '7', label: '7d' },
  { key: '30', label: '30d' },
  { key: '90', label: '90d' },
]
const SourceOptions = { all: 'adminobs.sourceAll', cloud: 'adminobs.sourceCloud', byoa: 'adminobs.sourceByoa' } as const
const RefreshOptions = [
  ['0', 'adminobs.refreshOff'],
  ['30', 'adminobs.refresh30s'],
  ['60', 'adminobs.refresh1m'],
  ['300', 'adminobs.refresh5m'],
] as const

const BY_AMOUNT: Sort = { key: 'amount', direction: 'descending' }

export function LlmObservabilityView() {
  const t = useBaseTranslate()
  const locale = useLocaleCode()
  const [days, setDays] = useState('30')
  const [source, setSource] = useState<keyof typeof SourceOptions>('all')
  const [unit, setUnit] = useState<Unit>('tokens')
  const [model, setModel] = useState('')
  const [companyId, setCompanyId] = useState('')
  const [seconds, setSeconds] = useState('0')
  const [refreshes, setRefreshes] = useState(0)
  const [target, setTarget] = useState<DrillTarget | null>(null)
  /** Held here because the table goes away while a filter's answer is awaited. */
  const [sort, setSort] = useState(BY_AMOUNT)
  const isFresh = useRef(false)

  const scope: ObservabilityScope = {
    companyId,
    sourceGroup: source === 'all' ? undefined : source,
    modelContains: model.trim(),
    sinceDays: Number(days),
  }
  const read = useRead(
    [scope, unit],
    () => {
      const fresh = isFresh.current
      isFresh.current = false
      return OpsAdminApi.observabilityLlm({ ...scope, rankBy: unit, fresh })
    },
    refreshes,
  )
  const report = read.data

  function refresh() {
    isFresh.current = true
    setRefreshes((count) => count + 1)
  }
  usePoll(seconds !== '0', Number(seconds) * 1000, refresh, { whileHidden: true })

  function chooseUnit(chosen: Unit) {
    setUnit(chosen)
    if (sort.key === BY_AMOUNT.key) setSort(BY_AMOUNT)
  }

  const periods = RefreshOptions.map(([value, key]) => ({ value: value as string, label: t(key) }))
  const period = seconds !== '0' && periods.find(({ value }) => value === seconds)?.label.replace(/^(Every|每) /, '')
  const time = report?.readAt.toLocaleTimeString(locale)
  const windowText =
    report &&
    t('adminobs.windowSummary', {
      sinceDays: report.summary.sinceDays,
      activeTenants: formatCount(report.summary.activeTenants),
    })

  return (
    <ConsoleView>
      <PageHead title={t('adminobs.title')} sub={`${t('adminobs.subtitle')} ${windowText ?? ''}`} />
      <Toolbar>
        <Segments label={t('adminobs.rangeAria')} choices={WindowOptions} value={days} onChange={setDays} />
        <Segments
          label={t('adminobs.sourceAria')}
          choices={(['all', 'cloud', 'byoa'] as const).map((key) => ({ key, label: t(SourceOptions[key]) }))}
          value={source}
          onChange={setSource}
        />
        <Segments<Unit>
          label={t('adminobs.unitAria')}
          value={unit}
          onChange={chooseUnit}
          choices={[
            { key: 'tokens', label: t('adminobs.unitTokens'), title: t('adminobs.unitTokensTitle') },
            { key: 'cny', label: t('adminobs.unitUsd'), title: t('adminobs.unitUsdTitle') },
          ]}
        />
        <SearchField className="basis-44" label={t('adminobs.modelPh')} value={model} onValueChange={setModel} />
        <TenantFilter tenants={report?.tenants} unit={unit} value={companyId} onChange={setCompanyId} />
        <IconButton
          label={t('adminobs.refreshAria')}
          title={time ? t('adminobs.refreshedTitle', { time }) : t('adminobs.refreshTitle')}
          busy={read.loading}
          onClick={refresh}
        >
          <IconRefresh />
        </IconButton>
        <Select
          className="w-44"
          ariaLabel={t('adminobs.autoRefreshAria')}
          options={periods}
          value={seconds}
          onValueChange={setSeconds}
        />
      </Toolbar>
      <StatusLine>
        {time &&
          dotted(
            t('adminobs.updatedAt', { time }),
            period && t('adminobs.autoEvery', { label: period }),
            read.loading && t('adminobs.refreshing'),
          )}
      </StatusLine>
      <ReadState of={read} onRetry={refresh} />
      {report && (
        <>
          <HeroCards report={report} unit={unit} />
          <CostTrendCard report={report} unit={unit} model={model.trim()} />
          <CacheHealthPanel report={report} unit={unit} />
          <PurposeTable
            report={report}
            unit={unit}
            sort={sort}
            onSort={setSort}
            onDrill={setTarget}
            narrowedTo={source === 'all' ? undefined : t(SourceOptions[source])}
          />
          <AgentSpendTable report={report} unit={unit} onDrill={setTarget} />
          <DaemonVersionTable report={report} unit={unit} onDrill={setTarget} />
        </>
      )}
      {target && (
        <ObservabilityDrill target={target} scope={scope} unit={unit} refreshSignal={refreshes} onTarget={setTarget} />
      )}
    </ConsoleView>
  )
}

function TenantFilter({
  tenants,
  unit,
  value,
  onChange,
}: {
  tenants?: LlmTenantRow[]
  unit: Unit
  value: string
  onChange(id: string): void
}) {
  const t = useBaseTranslate()
  const rank = (row: LlmTenantRow) => (unit === 'cny' && row.pricedCalls === 0 ? -1 : amountOf(row, unit))
  const options = (tenants ?? [])
    .toSorted((a, b) => rank(b) - rank(a))
    .map((row) => ({
      value: row.companyId,
      label: row.name?.trim() || row.slug?.trim() || `(${row.companyId.slice(0, 8)}…)`,
      hint: formatAmountOf(row, unit, t),
    }))
  const all = {
    value: '',
    label: tenants ? t('adminobs.allAccountsCount', { n: tenants.length }) : t('adminobs.allAccountsLabel'),
  }
  return (
    <Combobox
      className="w-48"
      ariaLabel={t('adminobs.tenantFilterAria')}
      placeholder={t('adminobs.allAccountsLabel')}
      searchPlaceholder={t('adminobs.searchWorkspaces')}
      options={[all, ...options]}
      value={value}
      onValueChange={onChange}
    />
  )
}
