import { useRef } from 'react'
import type { Participant } from '@/core/chat/participant'
import { useBaseTranslate, useTranslate } from '@/core/i18n'
import { INFO_STATUS_KEYS, normalizePresence, PRESENCE_TONES } from '@/core/rules/chat/presence'
import { toolLabel } from '@/core/rules/chat/tools'
import { lookUp } from '@/core/rules/values'
import { useApp } from '@/core/stores/app'
import { useParticipants } from '@/core/stores/participants'
import { Avatar, useShownPresence } from '@/ui/avatars/avatar'
import { Badge } from '@/ui/badge'
import { Button, IconButton } from '@/ui/button'
import { IconClose, IconMessage } from '@/ui/icons'
import { useInitialFocus, useReturnFocus } from '@/ui/layers/focus'
import { useCopy } from '@/ui/use-copy'
import { useDirectChat } from './use-direct-chat'
import './panels.css'

export function ParticipantInfoPanel({ onClose }: { onClose(): void }) {
  const id = useApp((app) => app.infoAgentId)
  const participant = useParticipants(({ byId }) => (id ? byId[id] : undefined))
  return participant && <Profile key={id} participant={participant} onClose={onClose} />
}

function Profile({ participant, onClose }: { participant: Participant; onClose(): void }) {
  const t = useBaseTranslate()
  const product = useTranslate()
  const { id, kind, name, role, email, tools = [], bio } = participant
  const status = useShownPresence(participant)
  const panel = useRef<HTMLElement>(null)
  useReturnFocus()
  useInitialFocus(panel)

  return (
    <aside ref={panel} className="kv-sheet kv-participant-info" aria-label={name} tabIndex={-1}>
      <IconButton label={t('info.close')} onClick={onClose}>
        <IconClose />
      </IconButton>
      <header>
        <Avatar p={participant} size={88} />
        <h2>{name}</h2>
        <p>{role || t(kind === 'agent' ? 'convo.roleAgent' : 'convo.roleHuman')}</p>
        <Badge tone={PRESENCE_TONES[normalizePresence(status)]} dot>
          {t(lookUp(INFO_STATUS_KEYS, status) ?? 'common.idle')}
        </Badge>
      </header>
      <DirectChatButton participantId={id} onOpened={onClose} />
      {email && (
        <section>
          <h3>{t('info.email')}</h3>
          <CopyAddress address={email} />
        </section>
      )}
      {kind === 'agent' && tools.length > 0 && (
        <section>
          <h3>{t('info.toolsEnabled')}</h3>
          <ul>
            {tools.map((tool) => (
              <li key={tool}>
                <span className="kv-presence-dot" />
                {toolLabel(tool, product)}
              </li>
            ))}
          </ul>
        </section>
      )}
      {kind === 'agent' && bio && (
        <section>
          <h3>{t('info.about', { name })}</h3>
          <p>{bio}</p>
        </section>
      )}
    </aside>
  )
}

function DirectChatButton({ participantId, onOpened }: { participantId: string; onOpened(): void }) {
  const t = useBaseTranslate()
  const { opening, open } = useDirectChat(participantId, onOpened)

  return (
    <Button variant="primary" icon={<IconMessage />} busy={opening} onClick={open}>
      {t(opening ? 'info.dmOpening' : 'info.dm')}
    </Button>
  )
}

function CopyAddress({ address }: { address: string }) {
  const t = useBaseTranslate()
  const { copied, copy } = useCopy(address)

  return (
    <button
      type="button"
      className="kv-profile-address"
      title={t(copied ? 'info.copied' : 'info.clickToCopy')}
      onClick={copy}
    >
      <span className="kv-cut">{address}</span>
      <small aria-live="polite">{t(copied ? 'info.copiedShort' : 'info.copyShort')}</small>
    </button>
  )
}
