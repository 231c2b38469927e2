// What the phone's details and profile both draw.
import type { ReactNode } from 'react'
import type { Participant } from '@/core/chat/participant'
import { useBaseTranslate, useTranslate } from '@/core/i18n'
import {
  type INFO_STATUS_KEYS,
  type MOBILE_INFO_STATUS_KEYS,
  normalizePresence,
  PRESENCE_TONES,
} from '@/core/rules/chat/presence'
import { toolLabel } from '@/core/rules/chat/tools'
import { lookUp } from '@/core/rules/values'
import { Avatar, useShownPresence } from '@/ui/avatars/avatar'
import { Badge } from '@/ui/badge'
import './profile.css'

interface ParticipantHeroProps {
  participant: Participant
  size: number
  role?: string
  statusKeys: typeof INFO_STATUS_KEYS | typeof MOBILE_INFO_STATUS_KEYS
  /** For a status without a key, which only a newer server sends. */
  otherStatus?: string
}

export function ParticipantHero({ participant, size, role, statusKeys, otherStatus }: ParticipantHeroProps) {
  const t = useBaseTranslate()
  const presence = useShownPresence(participant)
  const statusKey = lookUp(statusKeys, presence)
  return (
    <div className="kv-phone-hero" data-kind={participant.kind}>
      <Avatar p={participant} size={size} />
      <h2>{participant.name}</h2>
      {role && <p>{role}</p>}
      <Badge tone={PRESENCE_TONES[normalizePresence(presence)]} dot>
        {statusKey ? t(statusKey) : otherStatus}
      </Badge>
    </div>
  )
}

export function ProfileSection({ title, children }: { title: string; children: ReactNode }) {
  return (
    <section className="kv-phone-section">
      <h2>
        <span aria-hidden>↳ </span>
        {title}
      </h2>
      {children}
    </section>
  )
}

export function ToolsAndBiography(props: { participant: Participant; toolsTitle: string; aboutTitle: string }) {
  const t = useTranslate()
  const { tools = [], bio } = props.participant
  return (
    <>
      {tools.length > 0 && (
        <ProfileSection title={props.toolsTitle}>
          <ul className="kv-phone-tiles">
            {tools.map((tool) => (
              <li key={tool}>{toolLabel(tool, t)}</li>
            ))}
          </ul>
        </ProfileSection>
      )}
      {bio && (
        <ProfileSection title={props.aboutTitle}>
          <p className="kv-phone-bio">{bio}</p>
        </ProfileSection>
      )}
    </>
  )
}
