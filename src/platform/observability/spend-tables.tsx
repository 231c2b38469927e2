import type { LlmAgentRow, LlmDaemonRow, LlmRollupRow, LlmUsageCounts } from '@/core/api/platform/llm-usage'
import { type BaseTranslate, getLocale, useBaseTranslate } from '@/core/i18n'
import { AvatarFace } from '@/ui/avatars/avatar-face'
import { type Column, DataTable, type Sort } from '@/ui/table/data-table'
import { lines, muted } from '../shared/records'
import { SectionCard } from '../shared/widgets'
import type { DrillTarget } from './drill'
import {
  allInput,
  amountOf,
  cacheToneClass,
  formatAmountOf,
  formatCny,
  formatCount,
  formatRate,
  formatTokens,
  hitRateOf,
  isByoaSource,
  type Unit,
} from './figures'
import { PurposeName } from './parts'
import { purposeBlurb } from './purposes'
import type { ReportProps } from './report-cards'

type TableProps = ReportProps & { onDrill(target: DrillTarget): void }

const amountHead = (unit: Unit, t: BaseTranslate) => t(unit === 'cny' ? 'adminobs.colCost' : 'adminobs.tokensLabel')
const cachedNote = ({ cachedInputTokens: cached }: LlmUsageCounts, t: BaseTranslate) =>
  cached > 0 && muted(` · ${formatTokens(cached)} ${t('adminobs.cachedSuffix')}`)
const failures = (rate: number) =>
  rate > 0 ? <span className={rate > 0.1 ? 'kv-text-red' : undefined}>{formatRate(rate)}</span> : muted('—')

interface PurposeTableProps extends TableProps {
  sort: Sort
  onSort(sort: Sort): void
  narrowedTo?: string
}

export function PurposeTable({ report: { rollup }, unit, sort, onSort, onDrill, narrowedTo }: PurposeTableProps) {
  const t = useBaseTranslate()
  const measures = {
    amount: (row) => amountOf(row, unit),
    calls: (row) => row.calls,
    input: (row) => row.inputTokens,
    output: (row) => row.outputTokens,
    hits: (row) => hitRateOf([row]) ?? 0,
    failed: (row) => (row.calls ? (row.calls - row.okCalls) / row.calls : 0),
  } satisfies Record<string, (row: LlmRollupRow) => number>
  const measure = measures[sort.key as keyof typeof measures]
  const rows = rollup.toSorted((a, b) => measure(b) - measure(a))
  if (sort.direction === 'ascending') rows.reverse()

  const figures: Column<LlmRollupRow>[] = [
    { key: 'amount', head: amountHead(unit, t), cell: (row) => formatAmountOf(row, unit, t) },
    { key: 'calls', head: t('adminobs.colCalls'), cell: (row) => formatCount(row.calls) },
    {
      key: 'input',
      head: t('adminobs.colInput'),
      cell: (row) => (
        <>
          {formatTokens(allInput(row))}
          {cachedNote(row, t)}
        </>
      ),
    },
    { key: 'output', head: t('adminobs.colOutput'), cell: (row) => formatTokens(row.outputTokens) },
    {
      key: 'hits',
      head: t('adminobs.colCacheHit'),
      cell: (row) => (measures.hits(row) ? formatRate(measures.hits(row), 0) : null),
    },
    {
      key: 'failed',
      head: t('adminobs.colFailed'),
      cell: (row) => (
        <>
          {failures(measures.failed(row))}
          {row.rateLimitedCalls > 0 && ` · ${row.rateLimitedCalls} ${t('adminobs.rlSuffix')}`}
        </>
      ),
    },
  ]
  const modelCell = ({ model, source, costEstimated }: LlmRollupRow) => (
    <>
      <code>{model}</code>
      <small>
        {source}
        {unit === 'cny' && isByoaSource(source) && <span title={t('adminobs.meterFlagTitle')}>·meter</span>}
        {unit === 'cny' && costEstimated && <span title={t('adminobs.estFlagTitle')}>·est</span>}
      </small>
    </>
  )
  const named = { unit: t(unit === 'cny' ? 'adminobs.spendLabel' : 'adminobs.tokensLabel') }
  const title = t('adminobs.rollupTitle', named)
  return (
    <SectionCard
      title={title}
      extra={
        t('adminobs.rollupSub', named) + (narrowedTo ? ` · ${t('adminobs.rollupFiltered', { label: narrowedTo })}` : '')
      }
    >
      <DataTable
        label={title}
        rows={rows}
        rowKey={({ purpose, model, source }) => `${purpose}/${model}/${source}`}
        empty={t('adminobs.noSpendWindow')}
        sort={sort}
        onSort={(key) =>
          onSort({ key, direction: key === sort.key && sort.direction === 'descending' ? 'ascending' : 'descending' })
        }
        onOpen={({ purpose, model, source }) => onDrill({ kind: 'bucket', purpose, model, source })}
        columns={[
          {
            key: 'purpose',
            head: t('adminobs.colPurpose'),
            cell: ({ purpose }) => (
              <div title={t('adminobs.rollupRowTitle')}>
                <b>
                  <PurposeName purpose={purpose} />
                </b>
                <small className="kv-cut">{purposeBlurb(t, purpose)}</small>
              </div>
            ),
          },
          { key: 'model', head: t('adminobs.colModelSource'), cell: modelCell },
          ...figures.map((column) => ({ ...column, numeric: true, sortable: true })),
        ]}
      />
    </SectionCard>
  )
}

export function AgentSpendTable({ report: { topAgents }, unit, onDrill }: TableProps) {
  const t = useBaseTranslate()
  const title = t(unit === 'cny' ? 'adminobs.topSpendersTitle' : 'adminobs.topTokensTitle')
  function agentCell({
    agentId: id,
    agentName,
    agentAvatarUrl: avatarUrl,
    agentInitial: initial = '?',
    agentAvatarBg: avatarBg = '',
  }: LlmAgentRow) {
    if (!id) return <i title={t('adminobs.agentRowTitleAnon')}>—</i>
    const name = agentName ?? id.slice(0, 12)
    return (
      <div className="flex items-center gap-3" title={t('adminobs.agentRowTitle')}>
        <AvatarFace size={26} p={{ id, name, kind: 'agent', avatarUrl, initial, avatarBg }} />
        <span>{lines(<b>{name}</b>, <code>{id}</code>)}</span>
      </div>
    )
  }
  return (
    <SectionCard title={title} extra={t('adminobs.topSpendersSub')}>
      <DataTable
        label={title}
        rows={topAgents}
        rowKey={({ companyId, agentId }) => `${companyId}/${agentId}`}
        empty={t('adminobs.noAgentSpend')}
        opens={({ agentId }) => Boolean(agentId)}
        onOpen={({ agentId, agentName }) => agentId && onDrill({ kind: 'agent', agentId, agentName })}
        columns={[
          { key: 'agent', head: t('adminobs.colAgent'), cell: agentCell },
          { key: 'company', head: t('adminobs.colCompany'), cell: (row) => row.companyName ?? row.companyId },
          {
            key: 'amount',
            head: amountHead(unit, t),
            numeric: true,
            cell: (row) => (
              <>
                {formatAmountOf(row, unit, t)}
                {unit === 'tokens' && cachedNote(row, t)}
              </>
            ),
          },
          { key: 'calls', head: t('adminobs.colCalls'), numeric: true, cell: (row) => formatCount(row.calls) },
        ]}
      />
    </SectionCard>
  )
}

function timeAgoText(time: string, t: BaseTranslate): string {
  const seconds = Math.max(0, Math.floor((Date.now() - Date.parse(time)) / 1000))
  if (Number.isNaN(seconds)) return '—'
  if (seconds < 60) return t('adminobs.timeAgoSec', { n: seconds })
  if (seconds < 3600) return t('adminobs.timeAgoMin', { n: Math.floor(seconds / 60) })
  return seconds < 86_400
    ? t('adminobs.timeAgoHour', { n: Math.floor(seconds / 3600) })
    : t('adminobs.timeAgoDay', { n: Math.floor(seconds / 86_400) })
}

function averageText(row: LlmDaemonRow, unit: Unit): string | null {
  if (unit === 'tokens') return formatTokens((allInput(row) + row.outputTokens) / row.calls)
  return row.unpricedCalls ? null : formatCny(row.costCny / (row.pricedCalls ?? row.calls), 6)
}

export function DaemonVersionTable({ report: { daemonVersions }, unit, onDrill }: TableProps) {
  const t = useBaseTranslate()
  return (
    <SectionCard title={t('adminobs.daemonTitle')} extra={t('adminobs.daemonSub')}>
      <DataTable
        label={t('adminobs.daemonTitle')}
        rows={daemonVersions}
        rowKey={({ daemonVersion, source }) => `${daemonVersion}/${source}`}
        empty={t('adminobs.noDaemonData')}
        onOpen={({ daemonVersion, source }) => onDrill({ kind: 'daemon', daemonVersion, source })}
        columns={[
          {
            key: 'version',
            head: t('adminobs.colVersion'),
            cell: (row) => <b>{t('adminobs.versionPrefix', { version: row.daemonVersion })}</b>,
          },
          {
            key: 'source',
            head: t('adminobs.colSource'),
            cell: ({ source }) => (isByoaSource(source) ? `${source}·meter` : source),
          },
          { key: 'calls', head: t('adminobs.colCalls'), numeric: true, cell: (row) => formatCount(row.calls) },
          {
            key: 'amount',
            head: amountHead(unit, t),
            numeric: true,
            cell: (row) => formatAmountOf({ ...row, reasoningTokens: 0 }, unit, t),
          },
          {
            key: 'hits',
            head: t('adminobs.colCacheHit'),
            numeric: true,
            cell: (row) => <span className={cacheToneClass(hitRateOf([row]))}>{formatRate(hitRateOf([row]))}</span>,
          },
          { key: 'average', head: t('adminobs.colAvgCall'), numeric: true, cell: (row) => averageText(row, unit) },
          { key: 'failed', head: t('adminobs.colFailed'), numeric: true, cell: (row) => failures(row.failureRate) },
          {
            key: 'seen',
            head: t('adminobs.colLastSeen'),
            numeric: true,
            cell: ({ lastSeen }) => (
              <span title={new Date(lastSeen).toLocaleString(getLocale())}>{timeAgoText(lastSeen, t)}</span>
            ),
          },
        ]}
      />
    </SectionCard>
  )
}
