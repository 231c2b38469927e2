import type { WakeEconomics } from '@/core/api/employees/observability'
import { useBaseTranslate } from '@/core/i18n'
import { sumOf } from '@/core/rules/lists'
import { Badge } from '@/ui/badge'
import { Card } from '@/ui/card'
import { InfoNote } from '@/ui/info-note'
import { EmptyState } from '@/ui/states'
import { EconomicsStat, FigureTable, numberColumn, textColumn } from './economics-parts'
import { formatShare, formatUsd } from './figures'

const SILENT_RATE_WARNING = 0.3

type Bucket = WakeEconomics['buckets'][number]
type FanOut = WakeEconomics['turnsPerMessage'][number]

const Distribution = ({ hist, messages }: FanOut) => (
  <span className="kv-fanout">
    {hist.map((bin, index) => (
      <i
        key={bin.turns}
        title={`${bin.turns} turns: ${bin.messages}`}
        style={{ width: `${(100 * bin.messages) / Math.max(1, messages)}%`, opacity: 0.18 + 0.2 * index }}
      />
    ))}
  </span>
)

export function WakeEconomicsPanel({ data, everyone }: { data: WakeEconomics; everyone: boolean }) {
  const t = useBaseTranslate()
  const { buckets = [], turnsPerMessage, sinceHours } = data
  const sum = (field: 'runs' | 'silentRuns' | 'silentSpendUsd') => sumOf(buckets, (bucket) => bucket[field])
  const [runs, silent, spend] = [sum('runs'), sum('silentRuns'), sum('silentSpendUsd')]
  if (runs === 0)
    return (
      <Card>
        <EmptyState>{t('obs.wakesNoData')}</EmptyState>
      </Card>
    )

  const group = buckets.find(({ conversationKind }) => conversationKind === 'group')
  const kindOf = ({ conversationKind }: Bucket | FanOut) => conversationKind
  const kind = textColumn(t('obs.colKind'), (row: Bucket | FanOut) => (
    <Badge tone={kindOf(row) === 'group' ? 'blue' : 'gray'}>
      {t(kindOf(row) === 'group' ? 'obs.kindGroup' : 'obs.kindDirect')}
    </Badge>
  ))
  return (
    <>
      {data.costEstimated && <InfoNote tone="alarm">{t('obs.wakesEstimateWarn')}</InfoNote>}
      <div className="kv-stats">
        <EconomicsStat
          label={t('obs.statSilentRate')}
          value={formatShare(silent / runs)}
          tone={silent / runs > SILENT_RATE_WARNING && 'warn'}
          sub={t('obs.statSilentRateSub', { silent, runs })}
        />
        <EconomicsStat
          label={t('obs.statSilentGroup')}
          value={group?.runs ? formatShare(group.silentRate) : '—'}
          tone={(group?.silentRate ?? 0) > SILENT_RATE_WARNING && 'warn'}
          sub={t('obs.statSilentGroupSub', { runs: group?.runs ?? 0 })}
        />
        <EconomicsStat
          label={t('obs.statSilentSpend')}
          value={formatUsd(spend)}
          tone={spend > 0 && 'neg'}
          sub={t('obs.statSilentSpendSub')}
        />
        <EconomicsStat
          label={t('obs.statWakeRuns')}
          value={runs}
          sub={t('obs.statWakeRunsSub', { hours: sinceHours })}
        />
      </div>
      <FigureTable<Bucket>
        title={t('obs.wakesByKind')}
        footnote={t('obs.wakesFootnote')}
        rows={buckets}
        rowKey={kindOf}
        columns={[
          kind,
          numberColumn(t('obs.colWakes'), (row) => row.runs),
          numberColumn(t('obs.colSilent'), (row) => row.silentRuns),
          numberColumn(t('obs.colSilentRate'), (row) => formatShare(row.silentRate)),
          numberColumn(t('obs.colSilentSpend'), (row) => formatUsd(row.silentSpendUsd)),
        ]}
      />
      <FigureTable<FanOut>
        title={t('obs.fanoutTitle')}
        note={!everyone && t('obs.fanoutRoomWide')}
        footnote={t('obs.fanoutFootnote')}
        rows={turnsPerMessage}
        rowKey={kindOf}
        columns={[
          kind,
          numberColumn(t('obs.colMessages'), (row) => row.messages),
          numberColumn(t('obs.colTurns'), (row) => row.turns),
          numberColumn(t('obs.colAvg'), (row) => row.avgTurns.toFixed(1)),
          numberColumn(t('obs.colMedian'), (row) => row.medianTurns.toFixed(1)),
          textColumn(t('obs.colDist'), (row) => <Distribution {...row} />),
        ]}
      />
    </>
  )
}
