// For the people that records name (an assignee, an author): the record's copy ages, the participants store doesn't.
import type { PresenceStatus } from '@/core/api/company/participants'
import { useTranslate } from '@/core/i18n'
import { normalizePresence } from '@/core/rules/chat/presence'
import { useParticipants } from '@/core/stores/participants'
import { PresenceBadge } from '../badge'
import { Avatar, MiniAvatar } from './avatar'
import { AvatarCount, type AvatarSubject } from './avatar-face'

interface NamedPerson extends Omit<AvatarSubject, 'status'> {
  role?: string | null
  status?: string | null
}

export function useLiveParticipant(person: NamedPerson): AvatarSubject & { role?: string; status: PresenceStatus } {
  const live = useParticipants((participants) => participants.byId[person.id])
  return live ?? { ...person, role: person.role ?? undefined, status: normalizePresence(person.status) }
}

interface PersonAvatarProps {
  person: NamedPerson
  size?: number
  showStatus?: boolean
}

export function PersonAvatar({ person, size = 40, showStatus }: PersonAvatarProps) {
  return <Avatar p={useLiveParticipant(person)} size={size} showStatus={showStatus} />
}

export function PersonMiniAvatar({ person, size = 30 }: Omit<PersonAvatarProps, 'showStatus'>) {
  const p = useLiveParticipant(person)
  return <MiniAvatar p={p} size={size} title={p.name} />
}

export function PersonPresenceBadge({ person }: { person: NamedPerson }) {
  return <PresenceBadge status={useLiveParticipant(person).status} />
}

interface PeopleStackProps {
  people: readonly NamedPerson[]
  /** How many there are in all, when `people` holds only the first. */
  total?: number
  size?: number
  max?: number
}

export function PeopleStack({ people, total = people.length, size = 32, max = 5 }: PeopleStackProps) {
  const t = useTranslate()
  const drawn = people.slice(0, max)
  return (
    <span className="kv-stack kv-stack-people">
      {drawn.map((person) => (
        <PersonMiniAvatar key={person.id} person={person} size={size} />
      ))}
      {total > drawn.length && <AvatarCount size={size}>{t('common.more', { n: total - drawn.length })}</AvatarCount>}
    </span>
  )
}
