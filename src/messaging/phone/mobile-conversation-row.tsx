import { type Conversation, isConversationMuted } from '@/core/chat/conversation'
import { useBaseTranslate } from '@/core/i18n'
import { useApp } from '@/core/stores/app'
import { Badge, CountBadge, HumanBadge } from '@/ui/badge'
import type { Point } from '@/ui/layers/placement'
import { useLongPress } from '@/ui/touch/long-press'
import { Pressable } from '@/ui/touch/pressable'
import { ConversationAvatar, ConversationTile } from '../list/conversation-avatar'
import { ConversationLines } from '../list/conversation-lines'

export interface Press {
  conversationId: string
  point: Point
}

export interface PressableChat {
  conversation: Conversation
  onLongPress(press: Press): void
}

/** A tap opens the chat, and so does a click that no touch came before: the mouse's, a key's, a screen reader's. */
function useChatPress({ conversation: { id }, onLongPress }: PressableChat) {
  const open = () => useApp.getState().selectConversation(id)
  const touch = useLongPress((point) => onLongPress({ conversationId: id, point }), open)
  return { ...touch, onClick: open, haptic: 'none' as const }
}

export function MobileConversationRow(props: PressableChat) {
  const t = useBaseTranslate()
  const { conversation } = props
  const { tag, unread } = conversation
  const muted = isConversationMuted(conversation)
  return (
    <Pressable
      {...useChatPress(props)}
      className="kv-convo"
      scale={0.985}
      data-tag={tag}
      data-muted={muted || undefined}
      data-unread={(unread && !muted) || undefined}
    >
      <MobileConversationAvatar conversation={conversation} />
      <ConversationLines conversation={conversation}>
        {tag === 'fresh-pulled' && (
          <Badge tone="amber" compact>
            {t('mclist.badgeNew')}
          </Badge>
        )}
        {tag === 'human' && <HumanBadge />}
      </ConversationLines>
    </Pressable>
  )
}

export function PinnedChatStrip({
  conversations,
  onLongPress,
}: Pick<PressableChat, 'onLongPress'> & { conversations: Conversation[] }) {
  const t = useBaseTranslate()
  if (!conversations.length) return null
  return (
    <section className="kv-pins" aria-label={t('convo.pinned')}>
      {conversations.map((row) => (
        <PinnedConversationChip key={row.id} conversation={row} onLongPress={onLongPress} />
      ))}
    </section>
  )
}

function PinnedConversationChip(props: PressableChat) {
  const { conversation } = props
  return (
    <Pressable {...useChatPress(props)} scale={0.92}>
      <MobileConversationAvatar conversation={conversation} size={56} />
      <span className="kv-cut">{conversation.title}</span>
      <CountBadge count={conversation.unread} />
    </Pressable>
  )
}

function MobileConversationAvatar({ conversation, size = 48 }: { conversation: Conversation; size?: number }) {
  if (conversation.tag === 'fresh-pulled') return <ConversationTile size={size} fresh />
  return <ConversationAvatar conversation={conversation} size={size} />
}
