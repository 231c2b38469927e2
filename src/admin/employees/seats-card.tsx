import type { SeatCount } from '@/core/api/billing/credits'
import { extendedApi } from '@/core/api/extended'
import { formatDate } from '@/core/format/time'
import { useLocaleCode, useTranslate } from '@/core/i18n'
import { useResource } from '@/core/resource'
import { seatGaugeLevel } from '@/core/rules/company/seats'
import { Badge } from '@/ui/badge'
import { Loaded } from '@/ui/loaded'
import { ProgressBar } from '@/ui/progress-bar'

const SEAT_LEVEL_TONES = { ok: 'green', near: 'amber', full: 'red' } as const

/** Counts again when `revision` changes. */
export function SeatsCard({ revision }: { revision: number }) {
  const t = useTranslate()
  const locale = useLocaleCode()
  const seats = useResource('admin-seats', extendedApi.seats, {
    refreshOn: ['participants.added', 'participants.roster_changed'],
    revision,
  })

  return (
    <Loaded resource={seats} rows={1} height={80}>
      {({ agents, platformModelAgents, humans, exemptSteward, period, source }) => {
        const note = exemptSteward ? t('seat.excludesSteward') : undefined
        return (
          <section className="kv-seats" aria-label={t('seat.title')}>
            <header>
              <h2 className="kv-card-title">{t('seat.title')}</h2>
              <p className="kv-hint">
                {period
                  ? t('seat.period', { from: formatDate(period.start, locale), to: formatDate(period.end, locale) })
                  : t(source === 'entitlement' ? 'seat.noPeriod' : 'seat.sourceTier')}
              </p>
            </header>
            <SeatMeter label={t('seat.agents')} note={note} {...agents} />
            <SeatMeter label={t('seat.platformModel')} note={note} {...platformModelAgents} />
            <SeatMeter label={t('seat.humans')} {...humans} />
          </section>
        )
      }}
    </Loaded>
  )
}

function SeatMeter({ label, used, limit, note }: SeatCount & { label: string; note?: string }) {
  const t = useTranslate()
  const level = seatGaugeLevel(used, limit)
  const tone = SEAT_LEVEL_TONES[level]
  return (
    <div className="kv-seat">
      <span className="kv-stat-label">
        {label}
        {level !== 'ok' && <Badge tone={tone}>{t(`seat.${level}`)}</Badge>}
      </span>
      <span>
        <b className="kv-stat-value">{used}</b>
        <span className="kv-stat-unit">{` / ${limit ?? t('seat.unlimited')}`}</span>
        {note && <small>{note}</small>}
      </span>
      {limit ? <ProgressBar percent={(used / limit) * 100} tone={tone} /> : null}
    </div>
  )
}
