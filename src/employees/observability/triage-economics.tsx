import type { ReactNode } from 'react'
import type { TriageDecision, TriageEconomics } from '@/core/api/employees/observability'
import { useBaseTranslate } from '@/core/i18n'
import { dotted } from '@/core/rules/lists'
import { isFiniteNumber } from '@/core/rules/values'
import { Badge } from '@/ui/badge'
import { Card } from '@/ui/card'
import { InfoNote } from '@/ui/info-note'
import { EmptyState } from '@/ui/states'
import { Section } from '../parts'
import { EconomicsStat, FigureTable, ModelPriceTable, numberColumn, textColumn } from './economics-parts'
import { formatClockTime, formatNetUsd, formatShare, formatShareOf, formatTokenCount, formatUsd } from './figures'

const Signed = ({ amount, children }: { amount: number; children: ReactNode }) => (
  <span className={amount >= 0 ? 'kv-text-green' : 'kv-text-red'}>{children}</span>
)

export function TriageEconomicsPanel({ data, everyone }: { data: TriageEconomics; everyone: boolean }) {
  const t = useBaseTranslate()
  const {
    triageCount,
    triageSkipCount: skips,
    triageOverheadUsd,
    byoaShare,
    estimatedNetSavingsUsd: net = 0,
    recent = [],
  } = data
  const warning = <InfoNote tone="alarm">{t('obs.triageEstimateWarn')}</InfoNote>
  const cost = formatUsd(data.avgTurnCostUsd)
  if (triageCount === 0) {
    return (
      <>
        {warning}
        <ModelPriceTable title={t('obs.priceMenu')} tierHead={t('obs.colTier')} prices={data.priceTable} />
        <Card>
          <EmptyState>{t('obs.triageNoData')}</EmptyState>
        </Card>
      </>
    )
  }
  return (
    <>
      {warning}
      <div className="kv-stats">
        <EconomicsStat
          label={t('obs.statNetSavings')}
          value={formatNetUsd(net)}
          tone={net >= 0 ? 'pos' : 'neg'}
          sub={t(net >= 0 ? 'obs.statNetSavingsPos' : 'obs.statNetSavingsNeg')}
        />
        <EconomicsStat
          label={t('obs.statAvoided')}
          value={formatUsd(data.estimatedAvoidedUsd)}
          tone="pos"
          sub={t('obs.statAvoidedSub', { skips, cost })}
        />
        <EconomicsStat
          label={t('obs.statTriageSpend')}
          value={formatUsd(data.triageCostUsd)}
          sub={t('obs.statTriageSpendSub', { n: triageCount, measured: data.triageMeasuredCount })}
        />
        <EconomicsStat
          label={t('obs.statOverhead')}
          value={formatUsd(triageOverheadUsd)}
          tone={triageOverheadUsd > 0 && 'warn'}
          sub={t('obs.statOverheadSub', { n: data.triageWakeCount })}
        />
        <EconomicsStat
          label={t('obs.statCacheHit')}
          value={formatShare(data.turnCacheHitRate)}
          sub={t('obs.statCacheHitSub', { turns: data.turnCount, cost })}
        />
        <EconomicsStat
          label={t('obs.statSkipRate')}
          value={formatShareOf(skips, triageCount)}
          sub={t('obs.statSkipRateSub', { tokens: formatTokenCount(data.triageInputTokens ?? 0) })}
        />
      </div>
      <ModelPriceTable title={t('obs.priceMenuShort')} tierHead={t('obs.colBrain')} prices={data.unitPrices} />
      {byoaShare > 0 && <InfoNote tone="warn">{t('obs.byoaNote', { share: formatShare(byoaShare) })}</InfoNote>}
      <InfoNote>
        <b>{t('obs.savedExplainHead')}</b> {t('obs.savedExplainBody')}{' '}
        {data.costEstimated && t('obs.pricesListEstimate')}
      </InfoNote>
      <FigureTable<TriageEconomics['perAgent'][number]>
        title={t('obs.allAgents')}
        rows={everyone ? data.perAgent : []}
        rowKey={({ agentId }) => agentId}
        columns={[
          textColumn(t('obs.colAgent'), (row) => <b>{row.agentName}</b>),
          numberColumn(t('obs.colTriages'), (row) => row.triageCount),
          numberColumn(t('obs.colSkipPct'), (row) => formatShareOf(row.skipCount, row.triageCount)),
          numberColumn(t('obs.colTriageDollar'), (row) => formatUsd(row.triageCostUsd)),
          numberColumn(t('obs.colAvgTurn'), (row) => formatUsd(row.avgTurnCostUsd)),
          numberColumn(t('obs.colCacheHit'), (row) => formatShare(row.turnCacheHitRate)),
          numberColumn(t('obs.colEstNet'), ({ estimatedNetSavingsUsd: amount }) => (
            <Signed amount={amount}>{formatNetUsd(amount)}</Signed>
          )),
        ]}
      />
      <Section title={t('obs.recentTriages')}>
        <ul className="kv-flush">
          {recent.map((decision) => (
            <RecentTriage key={decision.id} {...decision} />
          ))}
        </ul>
      </Section>
    </>
  )
}

function RecentTriage({
  createdAt,
  agentName,
  actionable,
  source,
  measured,
  costUsd,
  inputTokens,
  cachedInputTokens,
  estSavingUsd: saving,
  reason,
}: TriageDecision) {
  const t = useBaseTranslate()
  const tokens = measured
    ? t('obs.triageTokenDetail', {
        uncached: formatTokenCount(inputTokens),
        cache: formatTokenCount(cachedInputTokens),
      })
    : t('obs.unmeasured')
  return (
    <li className="kv-row flex-wrap">
      <time className="kv-obs-mono">{formatClockTime(createdAt)}</time>
      <b className="kv-row-title kv-cut w-20">{agentName}</b>
      <Badge tone={actionable ? 'blue' : 'gray'} compact>
        {t(actionable ? 'obs.actionWake' : 'obs.actionSkip')}
      </Badge>
      <span className="kv-row-meta">{dotted(source, measured ? formatUsd(costUsd) : '—', tokens)}</span>
      <span className="kv-row-main kv-cut kv-secondary text-right">
        {!actionable && isFiniteNumber(saving) ? (
          <Signed amount={saving}>
            {t(saving >= 0 ? 'obs.estSaved' : 'obs.estLost', { amount: formatUsd(Math.abs(saving)) })}
          </Signed>
        ) : (
          reason
        )}
      </span>
    </li>
  )
}
