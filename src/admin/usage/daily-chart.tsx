import { formatAmount } from '@/core/format/numbers'
import { useLocaleCode, useTranslate } from '@/core/i18n'
import { emptyUsageTotals, usageDayRange } from '@/core/rules/billing/usage-totals'
import { Card, CardHead } from '@/ui/card'
import { barPercent, isLabelledDay, type UsageBundle } from './figures'

export function DailyUsageChart({ usage: { from, to, byDay } }: { usage: UsageBundle }) {
  const t = useTranslate()
  const locale = useLocaleCode()
  const days = usageDayRange(from, to)
  const totalsOf = new Map(byDay.map(({ key, totals }) => [key, totals]))
  const most = Math.max(0, ...byDay.map(({ totals }) => totals.credits ?? 0))

  function bar(day: string, index: number) {
    const { calls, credits, unmeasured } = totalsOf.get(day) ?? emptyUsageTotals()
    const isStub = calls > 0 && credits === null
    const cost = formatAmount(credits, locale) ?? t(isStub ? 'adm.usage.unpricedDay' : 'adm.usage.creditsNone')
    const title = `${day} · ${cost} · ${t('adm.usage.col.calls')} ${calls}`
    return (
      <li key={day} title={title} aria-label={title} data-unmeasured={unmeasured > 0 || undefined}>
        {isStub ? <i data-stub /> : <i style={{ height: `${barPercent(credits ?? 0, most)}%` }} />}
        {isLabelledDay(index, days.length) && <time aria-hidden>{day.slice(5)}</time>}
      </li>
    )
  }

  const peak = most > 0 && (
    <span className="kv-hint">{t('adm.usage.dailyMax', { value: formatAmount(most, locale) ?? '' })}</span>
  )
  return (
    <Card>
      <CardHead title={t('adm.usage.daily')} extra={peak} />
      <ol className="kv-day-bars" aria-label={t('adm.usage.daily')}>
        {days.map(bar)}
      </ol>
      <p className="kv-hint">{t('adm.usage.dailyHint')}</p>
    </Card>
  )
}
