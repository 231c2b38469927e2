import { useEffect } from 'react'
import { useShallow } from 'zustand/react/shallow'
import type { Conversation } from '@/core/chat/conversation'
import { knownMembers, otherMemberId, type ParticipantsById } from '@/core/chat/participant'
import { useBaseTranslate } from '@/core/i18n'
import { useUserId } from '@/core/session/session'
import { useParticipants } from '@/core/stores/participants'
import { Avatar } from '@/ui/avatars/avatar'
import { GroupAvatar } from '@/ui/avatars/group-avatar'
import { cssVars } from '@/ui/css-vars'
import { IconMail } from '@/ui/icons'
import './conversation-avatar.css'

const EMAIL_FACES = 4
const REFRESH_SPACING_MS = 8000

type Pictured = Pick<Conversation, 'kind' | 'members'>

function facesOf({ kind, members }: Pictured, byId: ParticipantsById, userId: string | null) {
  const known = knownMembers(members, byId)
  const userFirst = known.toSorted((a, b) => Number(b.id === userId) - Number(a.id === userId))
  const faces = {
    direct: known.filter(({ id }) => id === otherMemberId(members, userId)),
    group: userFirst,
    email: userFirst.slice(0, EMAIL_FACES),
    whisper: known,
  }
  return faces[kind] ?? []
}

let refreshAskedAt = 0

function refreshParticipantsThrottled(): void {
  if (Date.now() - refreshAskedAt < REFRESH_SPACING_MS) return
  refreshAskedAt = Date.now()
  void useParticipants.getState().refresh()
}

interface ConversationAvatarProps {
  conversation: Pictured
  size?: number
  showStatus?: boolean
}

/** Screen readers pass the faces by: the conversation's title stands beside them. */
export function ConversationAvatar({ conversation, size = 44, showStatus = true }: ConversationAvatarProps) {
  const t = useBaseTranslate()
  const userId = useUserId()
  const faces = useParticipants(useShallow(({ byId }) => facesOf(conversation, byId, userId)))
  const [first] = faces
  const isAmongStrangers = useParticipants(({ loaded }) => loaded && !first && conversation.members.length > 0)
  useEffect(() => {
    if (isAmongStrangers) refreshParticipantsThrottled()
  }, [isAmongStrangers])

  return (
    <span className="kv-convo-face">
      <span aria-hidden>
        {!first && <ConversationTile size={size} />}
        {first && conversation.kind === 'direct' && <Avatar p={first} size={size} showStatus={showStatus} />}
        {first && conversation.kind !== 'direct' && (
          <GroupAvatar ps={faces} size={size} showStatusOnSingle={showStatus} />
        )}
      </span>
      {conversation.kind === 'email' && <IconMail role="img" title={t('convo.emailThread')} />}
    </span>
  )
}

/** Stands for a conversation without a known face, or for a `fresh` one that an employee has just called together. */
export function ConversationTile({ size, fresh }: { size: number; fresh?: boolean }) {
  return (
    <span className="kv-avatar kv-convo-tile" data-fresh={fresh} style={cssVars({ s: `${size}px` })} aria-hidden>
      ⌘{!fresh && <i />}
    </span>
  )
}
