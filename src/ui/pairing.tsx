// What stands beside a pairing command, wherever one is shown.
import { formatCountdown } from '@/core/format/durations'
import { useTranslate } from '@/core/i18n'
import { PAIRING_SOON_SECONDS } from '@/core/rules/computers/pairing'
import { LinkButton } from './button'
import { InfoNote } from './info-note'
import { MarkupText } from './markup-text'

export function PairingLauncherNotice() {
  const t = useTranslate()
  return (
    <InfoNote>
      <MarkupText text={t('pairing.launcherNotice')} />
    </InfoNote>
  )
}

interface PairingCodeExpiryProps {
  /** In seconds; `null` for a code that names no end. */
  remaining: number | null
  busy: boolean
  onRegenerate(): void
}

export function PairingCodeExpiry({ remaining, busy, onRegenerate }: PairingCodeExpiryProps) {
  const t = useTranslate()
  if (remaining === null) return null
  const expired = remaining <= 0
  const soon = remaining <= PAIRING_SOON_SECONDS
  const time = formatCountdown(remaining)
  return (
    <p className="kv-hint tabular-nums">
      <span className={soon ? 'kv-text-amber' : undefined}>
        {expired ? t('pairing.expired') : t(soon ? 'pairing.expiresSoon' : 'pairing.expiresIn', { time })}
      </span>
      {!expired && ` · ${t('pairing.singleUse')}`}{' '}
      <LinkButton disabled={busy} onClick={onRegenerate}>
        {t('pairing.regenerate')}
      </LinkButton>
    </p>
  )
}
