import type { ReactNode } from 'react'
import { type Conversation, isConversationMuted } from '@/core/chat/conversation'
import { useBaseTranslate } from '@/core/i18n'
import { joinClassNames } from '@/ui/class-names'
import { IconBellOff } from '@/ui/icons'
import { ConversationPreview } from './conversation-preview'
import { mutedTooltip } from './mute-texts'

/** All of a row beside its avatar, on the desktop and on the phone. The children are tags that follow the title. */
export function ConversationLines({ conversation, children }: { conversation: Conversation; children: ReactNode }) {
  return (
    <>
      <span className="kv-convo-main">
        <span className="kv-convo-title">
          <span className="kv-cut">{conversation.title}</span>
          <MutedBellIcon conversation={conversation} />
          {children}
        </span>
        <ConversationPreview conversation={conversation} />
      </span>
      <span className="kv-convo-side">
        {conversation.lastAt}
        <UnreadCount conversation={conversation} />
      </span>
    </>
  )
}

function MutedBellIcon({ conversation }: { conversation: Conversation }) {
  const t = useBaseTranslate()
  return isConversationMuted(conversation) && <IconBellOff role="img" title={mutedTooltip(conversation, t)} />
}

function UnreadCount({ conversation }: { conversation: Conversation }) {
  const t = useBaseTranslate()
  if (!conversation.unread) return null
  const fresh = conversation.tag === 'fresh-pulled' && 'kv-count-fresh'
  return (
    <span className={joinClassNames('kv-count', isConversationMuted(conversation) ? 'kv-count-quiet' : fresh)}>
      <span className="sr-only">{t('convo.filterUnread')} </span>
      {conversation.unread}
    </span>
  )
}
