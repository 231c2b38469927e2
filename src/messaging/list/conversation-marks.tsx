// The small things that the desktop's and the phone's lists both draw.
import type { ComponentProps } from 'react'
import { type Conversation, isConversationMuted } from '@/core/chat/conversation'
import { useBaseTranslate } from '@/core/i18n'
import { useConversations } from '@/core/stores/conversations'
import { joinClassNames } from '@/ui/class-names'
import { IconBellOff, IconChevronRight } from '@/ui/icons'
import { mutedTooltip } from './mute-texts'

export function MutedBellIcon({ conversation }: { conversation: Conversation }) {
  const t = useBaseTranslate()
  return isConversationMuted(conversation) && <IconBellOff role="img" title={mutedTooltip(conversation, t)} />
}

export function UnreadCount({ conversation }: { conversation: Conversation }) {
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

/** The archived groups are fetched only while their fold is open, so only then is there a `count` to show. */
export function ArchivedToggle({ count, ...button }: { count: number } & ComponentProps<'button'>) {
  const t = useBaseTranslate()
  const open = useConversations((conversations) => conversations.includeArchived)
  const toggle = () => useConversations.getState().setIncludeArchived(!open)
  return (
    <div className="kv-fold">
      <button type="button" aria-expanded={open} onClick={toggle} {...button}>
        <IconChevronRight />
        {open ? t('convo.archivedGroupsCount', { n: count }) : t('convo.archivedGroups')}
      </button>
    </div>
  )
}
