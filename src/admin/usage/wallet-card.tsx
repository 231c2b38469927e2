import type { CompanyWallet } from '@/core/api/billing/credits'
import { extendedApi } from '@/core/api/extended'
import { formatAmount, progressPercent } from '@/core/format/numbers'
import { useLocaleCode, useTranslate } from '@/core/i18n'
import { useResource } from '@/core/resource'
import { usePoll } from '@/core/use-poll'
import { Button } from '@/ui/button'
import { Card, CardHead, StatTile } from '@/ui/card'
import { IconBarChart, IconCalendar, IconCoins, IconRefresh } from '@/ui/icons'
import { InfoNote } from '@/ui/info-note'
import { ProgressBar } from '@/ui/progress-bar'
import { LoadFailed, Skeleton } from '@/ui/states'

const POLL_MS = 30_000

export function CompanyWalletCard() {
  const t = useTranslate()
  const { data, error, loading, reload } = useResource('company-wallet', extendedApi.wallet)
  usePoll(true, POLL_MS, reload)

  // A balance that could not be refreshed is not shown: it may be wrong by now.
  if (error || !data)
    return <Card>{error ? <LoadFailed error={error} onRetry={reload} /> : <Skeleton rows={2} />}</Card>
  if (!data.wallet.enforced) {
    return (
      <Card>
        <CardHead title={t('wallet.title')} />
        <p>{t('wallet.off')}</p>
        <p className="kv-hint">{t('wallet.offHint')}</p>
      </Card>
    )
  }
  return (
    <section className="kv-wallet" aria-label={t('wallet.title')}>
      <CardHead
        title={t('wallet.title')}
        extra={
          <Button size="small" icon={<IconRefresh />} busy={loading} onClick={reload}>
            {t('wallet.refresh')}
          </Button>
        }
      />
      <Balance {...data.wallet} />
    </section>
  )
}

function Balance({ status, balanceCredits, grantedCredits, usedCredits, ...days }: CompanyWallet) {
  const t = useTranslate()
  const locale = useLocaleCode()
  const amount = (credits: string) => formatAmount(credits, locale) ?? '—'
  const share = progressPercent({ done: Number(balanceCredits), total: Number(grantedCredits) })
  const percentLeft = Number.isNaN(share) ? null : share
  const exhausted = status === 'exhausted'
  return (
    <>
      {status !== 'ok' && (
        <InfoNote role="status" tone={exhausted ? 'alarm' : 'warn'}>
          {t(exhausted ? 'wallet.exhausted' : 'wallet.low')}
        </InfoNote>
      )}
      <div className="kv-stats">
        <StatTile
          icon={<IconCoins />}
          tone={exhausted ? 'amber' : 'blue'}
          label={t('wallet.balance')}
          value={amount(balanceCredits)}
          unit={t('adm.usage.creditsUnit')}
          foot={percentLeft !== null && t('wallet.quotaFoot', { total: amount(grantedCredits), pct: percentLeft })}
        />
        <StatTile icon={<IconBarChart />} tone="purple" label={t('wallet.used')} value={amount(usedCredits)} />
        <StatTile
          icon={<IconCalendar />}
          tone="gray"
          label={t('wallet.expiry')}
          value={days.nextExpiry ?? '—'}
          foot={t('wallet.expiryHint')}
        />
      </div>
      {percentLeft !== null && <ProgressBar percent={percentLeft} />}
      <p className="kv-hint">
        {t('wallet.period', { from: days.periodStart ?? '—', to: days.periodEnd ?? '—' })} {t('wallet.interrupted')}
      </p>
    </>
  )
}
