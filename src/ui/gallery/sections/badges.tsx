import { PRESENCE_STATUSES } from '@/core/rules/chat/presence'
import { AiBadge, Badge, CountBadge, HumanBadge, IdentityBadge, OnlineBadge, PresenceBadge } from '../../badge'
import { ColorSwatch } from '../../color-swatch'
import { TypingDots } from '../../typing-dots'
import { WorkRowStatusBadge, WorkStatusBadge } from '../../work-status-badge'
import { Specimen } from '../section'

const TONES = ['gray', 'blue', 'purple', 'amber', 'red', 'cyan', 'green'] as const

export function Section() {
  return (
    <>
      <Specimen name="Badge, and compact">
        {[false, true].flatMap((compact) =>
          TONES.map((tone) => (
            <Badge key={`${tone} ${compact}`} tone={tone} compact={compact}>
              {tone}
            </Badge>
          )),
        )}
      </Specimen>
      <Specimen name="PresenceBadge, OnlineBadge">
        {PRESENCE_STATUSES.map((status) => (
          <PresenceBadge key={status} status={status} />
        ))}
        <OnlineBadge online />
        <OnlineBadge online={false} />
      </Specimen>
      <Specimen name="WorkStatusBadge, WorkRowStatusBadge">
        {(['todo', 'doing', 'done', 'unclassified'] as const).map((status) => (
          <WorkStatusBadge key={status} status={status} />
        ))}
        <WorkRowStatusBadge row={{ status: 'doing', workItemStatus: 'blocked' }} />
      </Specimen>
      <Specimen name="IdentityBadge, AiBadge, HumanBadge, ColorSwatch">
        <IdentityBadge person={{ kind: 'agent' }} />
        <IdentityBadge person={{ kind: 'agent', departedAt: '2026-01-01' }} />
        <AiBadge />
        <HumanBadge />
        <ColorSwatch />
        <ColorSwatch color="var(--kv-green)" size={16} />
      </Specimen>
      <Specimen name="CountBadge, TypingDots">
        <CountBadge count={3} />
        <CountBadge count={120} />
        <TypingDots />
      </Specimen>
    </>
  )
}
