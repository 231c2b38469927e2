import { type MouseEvent, memo } from 'react'
import { type Conversation, isConversationMuted } from '@/core/chat/conversation'
import { useBaseTranslate } from '@/core/i18n'
import { useParticipants } from '@/core/stores/participants'
import { ConversationAvatar } from './conversation-avatar'
import { ConversationLines } from './conversation-lines'

interface ConversationRowProps {
  conversation: Conversation
  selected: boolean
  isTabStop: boolean
  onSelect(conversationId: string): void
  onMenu(conversationId: string, event: MouseEvent): void
}

export const ConversationRow = memo(function ConversationRow(props: ConversationRowProps) {
  const { conversation, selected, isTabStop, onSelect, onMenu } = props
  const { id, tag, unread } = conversation
  const muted = isConversationMuted(conversation)

  return (
    <button
      type="button"
      className="kv-convo"
      tabIndex={isTabStop ? 0 : -1}
      aria-current={selected || undefined}
      data-stop={id}
      data-muted={muted || undefined}
      data-unread={(unread && !muted) || undefined}
      onClick={() => onSelect(id)}
      onContextMenu={(event) => onMenu(id, event)}
    >
      <ConversationAvatar conversation={conversation} />
      <ConversationLines conversation={conversation}>{tag === 'human' && <TeammateTag />}</ConversationLines>
      {selected && tag === 'fresh-pulled' && <FreshBadge agentId={conversation.pulledBy?.agentId} />}
    </button>
  )
})

function FreshBadge({ agentId }: { agentId?: string }) {
  const t = useBaseTranslate()
  const name = useParticipants(({ byId }) => agentId && (byId[agentId]?.name ?? agentId))
  return <span className="kv-convo-fresh kv-cut">{name ? t('convo.newPulledBy', { name }) : t('convo.new')}</span>
}

function TeammateTag() {
  const t = useBaseTranslate()
  return <span className="kv-convo-teammate">{t('convo.teammateTag')}</span>
}
