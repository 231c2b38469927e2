import type { ReactNode } from 'react'
import { createPortal } from 'react-dom'
import type { Message } from '@/core/chat/message'
import type { Participant } from '@/core/chat/participant'
import type { Reaction } from '@/core/chat/reactions'
import { useReferenceNames } from '@/core/chat/reference-names'
import { beginningOf } from '@/core/format/excerpts'
import { useBaseTranslate, useLocaleCode, useTranslate } from '@/core/i18n'
import { useUserId } from '@/core/session/session'
import { useParticipants } from '@/core/stores/participants'
import { Avatar } from '@/ui/avatars/avatar'
import { EmojiGlyph } from '@/ui/emoji/emoji-glyph'
import { useEscapeToClose } from '@/ui/layers/escape-stack'
import { type Placing, usePlacement } from '@/ui/layers/placement'
import './hover-cards.css'

const PREVIEW_CHARS = 220

interface Hovering {
  anchor: Element
  onClose(): void
}

function HoverCard(props: Hovering & Placing & { className: string; children: ReactNode }) {
  const { onClose, className, children, ...placing } = props
  const { refs, floatingStyles, isPositioned, placement, x } = usePlacement({ placement: 'bottom', gap: 6, ...placing })
  const { left, width } = placing.anchor.getBoundingClientRect()
  useEscapeToClose(onClose)
  return createPortal(
    <div
      ref={refs.setFloating}
      role="tooltip"
      className={`kv-hover-card ${className}`}
      data-placed={isPositioned ? placement : undefined}
      style={floatingStyles}
    >
      {children}
      <i className="kv-hover-arrow" style={{ left: left + width / 2 - x }} />
    </div>,
    document.body,
  )
}

export function PersonHoverCard({ person, ...hovering }: Hovering & { person: Participant }) {
  const t = useBaseTranslate()
  return (
    <HoverCard {...hovering} className="kv-hover-person">
      <Avatar p={person} size={44} />
      <div className="kv-row-main">
        <b className="kv-row-title kv-cut">{person.name}</b>
        <span className="kv-row-meta kv-cut">
          {person.role || t(person.kind === 'human' ? 'mobchat.humanTeammate' : 'common.agent')}
        </span>
        {person.bio && <p className="kv-hover-text">{person.bio}</p>}
      </div>
    </HoverCard>
  )
}

export function MessageRefPreview({ message, ...hovering }: Hovering & { message: Message }) {
  const t = useBaseTranslate()
  const byId = useParticipants((participants) => participants.byId)
  const author = byId[message.authorId]
  const text = beginningOf(useReferenceNames(message.body), PREVIEW_CHARS)
  return (
    <HoverCard {...hovering} gap={14} className="kv-hover-message">
      <div className="flex items-center gap-1.5">
        {author && <Avatar p={author} size={20} showStatus={false} />}
        <b className="kv-row-title kv-cut">{author?.name ?? message.authorId}</b>
        {author?.role && <span className="kv-row-meta kv-cut">{author.role}</span>}
      </div>
      <p className="kv-hover-text">{text || <em>{t('msgview.noText')}</em>}</p>
    </HoverCard>
  )
}

export function ReactionNamesTooltip({
  reaction: { emoji, users = [] },
  ...hovering
}: Hovering & { reaction: Reaction }) {
  const t = useTranslate()
  const separator = useBaseTranslate()('msgview.typingSep')
  const locale = useLocaleCode()
  const me = useUserId()
  const byId = useParticipants((participants) => participants.byId)
  const others = users.flatMap((id) => (id === me ? [] : (byId[id]?.name ?? [])))
  const names = others.sort((a, b) => a.localeCompare(b, locale))
  if (me && users.includes(me)) names.unshift(t('chat.preview.you'))
  if (!names.length) return null
  return (
    <HoverCard {...hovering} placement="top" gap={8} className="kv-hover-names">
      <EmojiGlyph emoji={emoji} size={14} /> {names.join(separator)}
    </HoverCard>
  )
}
