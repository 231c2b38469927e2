import type { SystemMessageBody } from '@/core/api/chat/messages'
import type { Participant } from '@/core/chat/participant'
import { useTranslate } from '@/core/i18n'
import { lookUp } from '@/core/rules/values'
import { useApp } from '@/core/stores/app'
import { useParticipants } from '@/core/stores/participants'
import { AvatarFace } from '@/ui/avatars/avatar-face'

const CHANGES = { joined: 'systemRow.joined', left: 'systemRow.left', kicked: 'systemRow.wasRemoved' } as const

export function MembershipLine({ body: { kind, participantId, actorId } }: { body: SystemMessageBody }) {
  const t = useTranslate()
  const subject = useParticipants(({ byId }) => lookUp(byId, participantId))
  const remover = useParticipants(({ byId }) => (kind === 'kicked' ? lookUp(byId, actorId) : undefined))
  if (!subject) return null
  const name = (participant: Participant) => (
    <ParticipantNameButton participant={participant} onClick={() => useApp.getState().openAgentInfo(participant.id)} />
  )
  return remover ? (
    <p className="kv-system">
      {name(remover)} {t('systemRow.removedBy')} {name(subject)} {t('systemRow.removed')}
    </p>
  ) : (
    <p className="kv-system">
      {name(subject)} {t(lookUp(CHANGES, kind) ?? 'systemRow.updated')}
    </p>
  )
}

function ParticipantNameButton({ participant, onClick }: { participant: Participant; onClick(): void }) {
  return (
    <button type="button" className="kv-system-name" disabled={participant.kind !== 'agent'} onClick={onClick}>
      <AvatarFace p={participant} size={16} aria-hidden />
      <b className="kv-cut">{participant.name}</b>
    </button>
  )
}
