import type { CompanyWallet, SeatCount, SeatUsage } from '@/core/api/billing/credits'
import { extendedApi } from '@/core/api/extended'
import { formatAmount } from '@/core/format/numbers'
import { formatDate } from '@/core/format/time'
import { useLocaleCode, useTranslate } from '@/core/i18n'
import { useResource } from '@/core/resource'
import { SEAT_GAUGE_COLORS, seatGaugeLevel } from '@/core/rules/company/seats'
import { lookUp } from '@/core/rules/values'
import { useIsManager } from '@/core/stores/company-role'
import { MeSection, Rows } from './settings'

const BALANCE_COLORS = { exhausted: SEAT_GAUGE_COLORS.full, low: SEAT_GAUGE_COLORS.near }

export function CompanySummary() {
  const t = useTranslate()
  const manages = useIsManager()
  const seats = useResource(manages ? 'mobile-seats' : null, extendedApi.seats).data
  const wallet = useResource(manages ? 'mobile-wallet' : null, extendedApi.wallet).data?.wallet
  if (!seats && !wallet) return null
  return (
    <MeSection title={t('company.summaryTitle')}>
      <Rows>
        {wallet && <WalletRows wallet={wallet} />}
        {seats && <SeatRows seats={seats} />}
      </Rows>
      <p className="kv-row-meta">{t('company.summaryHint')}</p>
    </MeSection>
  )
}

function WalletRows({ wallet }: { wallet: CompanyWallet }) {
  const t = useTranslate()
  const locale = useLocaleCode()
  if (!wallet.enforced) return <p className="kv-my-figures kv-hint">{t('wallet.off')}</p>
  return (
    <div className="kv-my-figures">
      <LabelValueRow
        label={t('wallet.balance')}
        value={formatAmount(wallet.balanceCredits, locale)}
        color={lookUp(BALANCE_COLORS, wallet.status)}
      />
      <LabelValueRow label={t('wallet.used')} value={formatAmount(wallet.usedCredits, locale)} />
    </div>
  )
}

function SeatRows({ seats }: { seats: SeatUsage }) {
  const t = useTranslate()
  const locale = useLocaleCode()
  const { period } = seats
  return (
    <div className="kv-my-figures">
      <SeatRow label={t('seat.agents')} {...seats.agents} />
      <SeatRow label={t('seat.platformModel')} {...seats.platformModelAgents} />
      {seats.exemptSteward && <p className="kv-row-meta -mt-2">{t('seat.excludesSteward')}</p>}
      <SeatRow label={t('seat.humans')} {...seats.humans} />
      {period && (
        <p className="kv-row-meta">
          {t('seat.period', { from: formatDate(period.start, locale), to: formatDate(period.end, locale) })}
        </p>
      )}
    </div>
  )
}

function SeatRow({ label, used, limit }: SeatCount & { label: string }) {
  const t = useTranslate()
  const color = SEAT_GAUGE_COLORS[seatGaugeLevel(used, limit)]
  return <LabelValueRow label={label} value={`${used} / ${limit ?? t('seat.unlimited')}`} color={color} />
}

function LabelValueRow({ label, value, color }: { label: string; value: string | null; color?: string }) {
  return (
    <p className="flex justify-between gap-3">
      {label}
      <b style={{ color }}>{value ?? '—'}</b>
    </p>
  )
}
