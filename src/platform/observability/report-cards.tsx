import type { LlmRollupRow, LlmUsageReport } from '@/core/api/platform/llm-usage'
import { useBaseTranslate } from '@/core/i18n'
import { sumOf } from '@/core/rules/lists'
import { StatTile } from '@/ui/card'
import { RateChart, StackedAreaChart } from '@/ui/chart/day-chart'
import { cssVars } from '@/ui/css-vars'
import { IconBarChart, IconBolt, IconCoins, IconWarning } from '@/ui/icons'
import { ProgressBar } from '@/ui/progress-bar'
import { EmptyState } from '@/ui/states'
import { SectionCard } from '../shared/widgets'
import {
  allInput,
  byPurpose,
  cacheTone,
  cacheToneClass,
  daysOf,
  formatCny,
  formatCostWithPending,
  formatCount,
  formatRate,
  formatTokens,
  hitRateOf,
  totalTokens,
  trendSeries,
  type Unit,
} from './figures'
import { PurposeName } from './parts'
import { purposeBlurb, purposeLabel, purposeSwatch } from './purposes'

export interface ReportProps {
  report: LlmUsageReport
  unit: Unit
}

function topBurner({ report: { summary, rollup }, unit }: ReportProps) {
  if (unit === 'cny')
    return (
      summary.topPurposeCny && {
        purpose: summary.topPurposeCny.purpose,
        amount: formatCny(summary.topPurposeCny.costCny),
      }
    )
  const [top] = byPurpose(rollup).sort((a, b) => sumOf(b.rows, totalTokens) - sumOf(a.rows, totalTokens))
  return top && { purpose: top.purpose, amount: formatTokens(sumOf(top.rows, totalTokens)) }
}

export function HeroCards(props: ReportProps) {
  const t = useBaseTranslate()
  const { summary } = props.report
  const {
    totalInputTokens: input,
    totalCachedInputTokens: cached,
    totalOutputTokens: output,
    totalCostCny: cost,
    unpricedCalls,
    failureRate,
  } = summary
  const isMoney = props.unit === 'cny'
  const top = topBurner(props)
  const out = formatTokens(output)
  const spent = isMoney
    ? {
        value: formatCostWithPending(cost, summary, t, cost < 100 ? 4 : 2),
        foot: (
          <>
            {!!unpricedCalls && (
              <>
                {t('adminobs.pendingPriceCount', { n: unpricedCalls })}
                <br />
              </>
            )}
            {t('adminobs.heroSubUsd', { in: formatTokens(input + cached), out })}
          </>
        ),
      }
    : {
        value: formatTokens(input + cached + output),
        foot: t('adminobs.heroSubTokens', { in: formatTokens(input), cached: formatTokens(cached), out }),
      }
  const isAlarming = failureRate > 0.05

  return (
    <div className="kv-stats kv-llm-stats" data-subtotal={(isMoney && !!unpricedCalls) || undefined}>
      <StatTile
        icon={<IconCoins />}
        tone="blue"
        label={t('adminobs.heroSpendPrefix', {
          unit: t(isMoney ? 'adminobs.spendLabel' : 'adminobs.tokensLabel'),
          days: summary.sinceDays,
        })}
        {...spent}
      />
      <StatTile
        icon={<IconBarChart />}
        tone="gray"
        label={t('adminobs.totalCalls')}
        value={formatCount(summary.totalCalls)}
        foot={t('adminobs.rateLimitedSub', { n: formatCount(summary.rateLimitedCalls) })}
      />
      <StatTile
        icon={<IconBolt />}
        tone="blue"
        label={t('adminobs.topBurner')}
        foot={top && t('adminobs.ofWindow', { amount: top.amount })}
        value={
          top ? (
            <span className="kv-inked" style={cssVars({ c: purposeSwatch(top.purpose) })}>
              {purposeLabel(t, top.purpose)}
            </span>
          ) : (
            '—'
          )
        }
      />
      <StatTile
        icon={<IconWarning />}
        tone={isAlarming ? 'red' : 'gray'}
        label={t('adminobs.failureRate')}
        foot={t('adminobs.failSub', { out, cached: formatTokens(cached) })}
        value={<span className={isAlarming ? 'kv-text-red' : undefined}>{formatRate(failureRate)}</span>}
      />
    </div>
  )
}

export function CostTrendCard({ report: { trend }, unit, model }: ReportProps & { model: string }) {
  const t = useBaseTranslate()
  const isMoney = unit === 'cny'
  const title = t(isMoney ? 'adminobs.trendCostTitle' : 'adminobs.trendTokensTitle')
  const modelPart = model ? t('adminobs.trendSubModel', { model }) : t('adminobs.trendSubAllModels')
  const format = (value: number) => (isMoney ? formatCny(value, 2) : formatTokens(value))
  const series = trendSeries(trend, unit)
  const unpriced = isMoney ? sumOf(trend, (bucket) => bucket.unpricedCalls) : 0
  return (
    <SectionCard
      title={title}
      extra={t('adminobs.trendSub', { modelPart, tokenPart: isMoney ? '' : t('adminobs.trendSubTokens') })}
    >
      {trend.length === 0 && <EmptyState>{t('adminobs.noData')}</EmptyState>}
      {unpriced > 0 && <p className="kv-hint">{t('adminobs.pendingPriceCount', { n: unpriced })}</p>}
      {series.length > 0 && (
        <>
          <StackedAreaChart
            label={title}
            days={daysOf(trend)}
            format={format}
            series={series.map(({ purpose, values }) => ({
              label: purposeLabel(t, purpose),
              color: purposeSwatch(purpose),
              values,
            }))}
          />
          <ul className="kv-legend">
            {series.map(({ purpose, total }) => (
              <li key={purpose} title={purposeBlurb(t, purpose)}>
                <PurposeName purpose={purpose} />
                <b>{format(total)}</b>
              </li>
            ))}
          </ul>
        </>
      )}
    </SectionCard>
  )
}

const savableOf = (rows: LlmRollupRow[], unit: Unit) =>
  sumOf(rows, (row) => (unit === 'cny' ? row.savableCny : row.inputTokens))

export function CacheHealthPanel({ report: { summary, trend, rollup }, unit }: ReportProps) {
  const t = useBaseTranslate()
  const { cacheHitRate: rate, totalInputTokens: uncached, totalCachedInputTokens: cached } = summary
  const isMoney = unit === 'cny'
  const days = daysOf(trend)
  const purposes = byPurpose(rollup).sort((a, b) => savableOf(b.rows, unit) - savableOf(a.rows, unit))
  return (
    <SectionCard title={t('adminobs.cacheHealthTitle')} extra={t('adminobs.cacheHealthSub')}>
      <div className="kv-cache">
        <p>
          {t('adminobs.cacheHitLabel')}
          <b className="kv-stat-value">
            <span className={cacheToneClass(rate)}>{formatRate(rate)}</span>
          </b>
          <small>{rate === null ? '—' : t('adminobs.cacheHeroSub', { n: formatTokens(uncached + cached) })}</small>
        </p>
        <p>
          {t(isMoney ? 'adminobs.moneyOnTable' : 'adminobs.cacheableTokens')}
          <b className="kv-stat-value kv-text-amber">
            {isMoney ? formatCostWithPending(summary.savableCny, summary, t) : formatTokens(uncached)}
          </b>
          <small>
            {t('adminobs.upperBoundPrefix')}
            {t(isMoney ? 'adminobs.upperBoundUsd' : 'adminobs.upperBoundTokens')}
          </small>
        </p>
        {days.length > 0 ? (
          <RateChart
            label="Daily cache hit rate"
            days={days}
            rates={days.map((day) => hitRateOf(trend.filter((bucket) => bucket.day === day)))}
          />
        ) : (
          <EmptyState>{t('adminobs.noDailyData')}</EmptyState>
        )}
      </div>
      <h3 className="kv-label-small">
        {t('adminobs.cacheBarsHead', { k: t(isMoney ? 'adminobs.savableUsd' : 'adminobs.cacheableTokens') })}
      </h3>
      {purposes.length > 0 ? (
        <ul className="kv-hits">
          {purposes.map((entry) => (
            <PurposeCacheBar key={entry.purpose} {...entry} unit={unit} />
          ))}
        </ul>
      ) : (
        <p className="kv-hint">{t('adminobs.noInputTraffic')}</p>
      )}
    </SectionCard>
  )
}

function PurposeCacheBar({ purpose, rows, unit }: { purpose: string; rows: LlmRollupRow[]; unit: Unit }) {
  const t = useBaseTranslate()
  const rate = hitRateOf(rows)
  const savable = savableOf(rows, unit)
  const total = formatTokens(sumOf(rows, allInput))
  const counts = {
    pricedCalls: sumOf(rows, (row) => row.pricedCalls),
    unpricedCalls: sumOf(rows, (row) => row.unpricedCalls),
  }
  const [figure, whole] =
    unit === 'cny'
      ? [
          formatCny(savable),
          t('adminobs.ofAmount', {
            amount: formatCostWithPending(
              sumOf(rows, (row) => row.costCny),
              counts,
              t,
            ),
          }),
        ]
      : [formatTokens(savable), t('adminobs.ofInput', { amount: total })]
  return (
    <li
      title={t('adminobs.cacheBarTitle', { cached: formatTokens(sumOf(rows, (row) => row.cachedInputTokens)), total })}
    >
      <PurposeName purpose={purpose} />
      <ProgressBar percent={(rate ?? 0) * 100} tone={cacheTone(rate)} label={formatRate(rate ?? 0, 0)} />
      <span>{formatRate(rate, 0)}</span>
      <span className="kv-cut">
        {savable > 0 ? figure : '—'}
        <small>{whole}</small>
      </span>
    </li>
  )
}
