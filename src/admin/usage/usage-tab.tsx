import type { ReactNode } from 'react'
import { extendedApi } from '@/core/api/extended'
import { formatAmount, formatCompactNumber } from '@/core/format/numbers'
import { useLocaleCode, useTranslate } from '@/core/i18n'
import { usePlaceState } from '@/core/navigation/place'
import { Slot } from '@/core/registry'
import { useResource } from '@/core/resource'
import type { UsageBucket, UsageTotals } from '@/core/rules/billing/usage-totals'
import { isOneOf } from '@/core/rules/values'
import { useFeatureFlag } from '@/core/stores/features'
import { useParticipants } from '@/core/stores/participants'
import { AvatarFace } from '@/ui/avatars/avatar-face'
import { Card, CardHead, StatTile } from '@/ui/card'
import { MeteredUsageCard } from '@/ui/console/metered-usage-card'
import { IconArchive, IconBarChart, IconCoins, IconCube, IconUsers } from '@/ui/icons'
import { Loaded } from '@/ui/loaded'
import { Toolbar } from '@/ui/page/page-head'
import { Segments } from '@/ui/segments'
import { EmptyState } from '@/ui/states'
import { DataTable } from '@/ui/table/data-table'
import { ALL_COSTS, UsageAttributionCard } from './attribution-card'
import { DailyUsageChart } from './daily-chart'
import { loadUsageBundle, type UsageBundle, usageCreditsFoot } from './figures'
import { CompanyWalletCard } from './wallet-card'
import './usage.css'

const RANGES = ['7', '30', '90'] as const
const NAMED_CATEGORIES = ['agent_work', 'collab_assist'] as const

/** What is left in the wallet, and where the rest went. What has no price or no measure is never drawn as 0. */
export function UsageTab({ mobile }: { mobile: boolean }) {
  const t = useTranslate()
  const meteredOn = useFeatureFlag('kovra_live_call_billing')
  const [days, setDays] = usePlaceState<(typeof RANGES)[number]>('usage.days', '30')
  const [costs, setCosts] = usePlaceState('usage.costs', ALL_COSTS)
  const usage = useResource(`usage:${days}:org`, () => loadUsageBundle(Number(days)))

  return (
    <>
      <CompanyWalletCard />
      {meteredOn && <CompanyMeteredCard />}
      <Slot name="BudgetsPanel" props={{ compact: mobile }} />
      <div className="kv-usage kv-admin-stack">
        <Toolbar>
          <Segments
            label={t('adm.tab.usage')}
            choices={RANGES.map((key) => ({ key, label: t(`adm.usage.range${key}`) }))}
            value={days}
            onChange={(range) => {
              if (range !== days) setCosts(ALL_COSTS)
              setDays(range)
            }}
          />
          {usage.data && <span>{`${usage.data.from} ~ ${usage.data.to}（${usage.data.timeZone}）`}</span>}
        </Toolbar>
        <Loaded resource={usage} rows={4}>
          {(bundle) => (
            <ModelUsage usage={bundle}>
              <UsageAttributionCard from={bundle.from} to={bundle.to} path={costs} onPath={setCosts} />
            </ModelUsage>
          )}
        </Loaded>
      </div>
    </>
  )
}

function CompanyMeteredCard() {
  const { data, error, reload } = useResource('company-metered', () => extendedApi.metered())
  return <MeteredUsageCard data={data} error={error} onRetry={reload} />
}

function ModelUsage({ usage, children }: { usage: UsageBundle; children: ReactNode }) {
  const t = useTranslate()
  const participants = useParticipants(({ byId }) => byId)
  const { total, departmentNames } = usage

  function employee(id: string | null) {
    if (!id) return t('adm.usage.serverSide')
    const participant = participants[id]
    return participant ? (
      <span className="kv-who">
        <AvatarFace p={participant} size={24} aria-hidden />
        <span className="kv-cut">{participant.name}</span>
      </span>
    ) : (
      id
    )
  }

  return (
    <>
      <Totals usage={usage} />
      {total.unmeasured > 0 && <p className="kv-hint">{t('adm.usage.unmeasuredInline', { n: total.unmeasured })}</p>}
      {total.otherCurrencies.length > 0 && (
        <p className="kv-text-amber">
          {t('adm.usage.otherCurrency', { currencies: total.otherCurrencies.join(', ') })}
        </p>
      )}
      {total.calls === 0 ? (
        <Card>
          <EmptyState icon={<IconBarChart />}>{t('adm.usage.empty')}</EmptyState>
        </Card>
      ) : (
        <>
          <DailyUsageChart usage={usage} />
          <Card className="kv-usage-tables">
            <UsageTable
              title={t('adm.usage.byAgent')}
              head={t('adm.attr.dim.agent')}
              rows={usage.byAgent}
              label={employee}
            />
            <UsageTable
              title={t('adm.usage.byCategory')}
              head={t('metered.kind')}
              rows={usage.byCategory}
              label={(key) => (isOneOf(NAMED_CATEGORIES, key) ? t(`adm.usage.cat.${key}`) : (key ?? '—'))}
            />
            <UsageTable
              title={t('adm.usage.byDepartment')}
              head={t('adm.attr.dim.department')}
              rows={usage.byDepartment}
              label={(id) => (id ? (departmentNames.get(id) ?? id) : t('adm.usage.noDepartment'))}
            />
          </Card>
          {children}
        </>
      )}
    </>
  )
}

function Totals({ usage: { total, cacheHitPercent, byCategory } }: { usage: UsageBundle }) {
  const t = useTranslate()
  const locale = useLocaleCode()
  const freeCalls = byCategory.find(({ key }) => key === 'collab_assist')?.totals.calls ?? 0
  return (
    <div className="kv-stats">
      <StatTile
        icon={<IconCoins />}
        tone="blue"
        label={t('adm.usage.credits')}
        value={formatAmount(total.credits, locale) ?? '—'}
        unit={total.credits === null ? undefined : t('adm.usage.creditsUnit')}
        foot={usageCreditsFoot(total, t)}
      />
      <StatTile
        icon={<IconCube />}
        tone="purple"
        label={t('adm.usage.calls')}
        value={formatCompactNumber(total.calls, locale)}
        foot={t('adm.usage.callsFoot', { n: total.failed })}
      />
      <StatTile
        icon={<IconArchive />}
        tone="green"
        label={t('adm.usage.cacheShare')}
        value={cacheHitPercent === null ? '—' : `${cacheHitPercent}%`}
        foot={t('adm.usage.cacheShareFoot')}
      />
      <StatTile
        icon={<IconUsers />}
        tone="gray"
        label={t('adm.usage.collabFree')}
        value={formatCompactNumber(freeCalls, locale)}
        foot={t('adm.usage.collabFreeFoot')}
      />
    </div>
  )
}

interface UsageTableProps {
  title: string
  head: string
  rows: UsageBucket[]
  label(key: string | null): ReactNode
}

function UsageTable({ title, head, rows, label }: UsageTableProps) {
  const t = useTranslate()
  const locale = useLocaleCode()
  return (
    <section>
      <CardHead title={title} />
      <DataTable<UsageBucket, string>
        label={title}
        rows={rows}
        rowKey={({ key }) => key ?? ''}
        empty={t('adm.usage.empty')}
        columns={[
          { key: 'name', head, cell: ({ key }) => <div className="kv-cut">{label(key)}</div> },
          {
            key: 'calls',
            head: t('adm.usage.col.calls'),
            numeric: true,
            cell: ({ totals }) => totals.calls.toLocaleString(locale),
          },
          {
            key: 'credits',
            head: t('adm.usage.col.credits'),
            numeric: true,
            cell: ({ totals }) => <UsageCreditsCell {...totals} />,
          },
        ]}
      />
    </section>
  )
}

function UsageCreditsCell({ credits, calls, unmeasured }: UsageTotals) {
  const t = useTranslate()
  const locale = useLocaleCode()
  if (credits !== null) return <b>{formatAmount(credits, locale)}</b>
  return (
    <span className="kv-none">
      {t(calls > 0 && unmeasured === calls ? 'adm.usage.notMeasured' : 'adm.usage.notPriced')}
    </span>
  )
}
