import type { ReactNode } from 'react'
import type { ParticipantKind } from '@/core/api/company/participants'
import { useBaseTranslate, useTranslate } from '@/core/i18n'
import { normalizePresence, PRESENCE_TONES } from '@/core/rules/chat/presence'
import type { Tone } from '@/core/rules/tone'
import { joinClassNames } from './class-names'
import { IconRobot } from './icons'

interface BadgeProps {
  /** "calm" has no ground: a state in a column that needs nobody. */
  tone: Tone | 'calm'
  children?: ReactNode
  dot?: boolean
  compact?: boolean
  className?: string
  title?: string
}

export function Badge({ tone, children, dot, compact, className, title }: BadgeProps) {
  const ground = tone === 'calm' ? 'kv-badge-calm' : `kv-tone-${tone}`
  const shape = [dot && 'kv-badge-dot', compact && 'kv-badge-compact']
  return (
    <span className={joinClassNames('kv-badge', ground, shape, className)} title={title}>
      {children}
    </span>
  )
}

export function IdentityBadge({
  person,
}: {
  person: { kind: ParticipantKind; departedAt?: string | null; departed?: boolean }
}) {
  const t = useTranslate()
  if (person.departedAt || person.departed) return <Badge tone="gray">{t('identity.departed')}</Badge>
  if (person.kind !== 'agent') return null
  return (
    <Badge tone="blue" compact>
      <IconRobot />
      {t('identity.agent')}
    </Badge>
  )
}

export function PresenceBadge({ status }: { status?: string | null }) {
  const t = useTranslate()
  const presence = normalizePresence(status)
  return (
    <Badge tone={PRESENCE_TONES[presence]} dot>
      {t(`presence.${presence}`)}
    </Badge>
  )
}

/** Unknown is not offline: `null` draws nothing. */
export function OnlineBadge({ online }: { online?: boolean | null }) {
  const t = useTranslate()
  if (typeof online !== 'boolean') return null
  return (
    <Badge tone={online ? 'green' : 'gray'} dot>
      {t(online ? 'presence.online' : 'presence.offline')}
    </Badge>
  )
}

export function AiBadge() {
  const t = useTranslate()
  return (
    <span className="kv-badge-ai" title={t('identity.agent')}>
      AI
    </span>
  )
}

export function HumanBadge() {
  const t = useBaseTranslate()
  return <span className="kv-badge-human">{t('group.kindHuman')}</span>
}

/** How many things wait. None, or not known yet, draws nothing. */
export function CountBadge({ count, max = 99 }: { count?: number | null; max?: number }) {
  return count ? <span className="kv-count">{count > max ? `${max}+` : count}</span> : null
}
