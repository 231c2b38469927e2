import { useState } from 'react'
import type { ActivityItem } from '@/core/api/company/activity'
import { useReferenceNames } from '@/core/chat/reference-names'
import { markdownExcerpt } from '@/core/format/excerpts'
import { useRelativeTime } from '@/core/format/use-time'
import { type Translate, useTranslate } from '@/core/i18n'
import { openBoardCard, openConversation, openDocument } from '@/core/navigation/openers'
import { lookUp } from '@/core/rules/values'
import { PersonAvatar } from './avatars/person-avatar'
import { Button } from './button'
import { IconHistory } from './icons'
import { EmptyState } from './states'

const EXCERPT_LENGTH = 90

const DEED_KEYS = {
  document_created: 'dash.activity.docCreated',
  document_updated: 'dash.activity.docUpdated',
  card_comment: 'dash.activity.comment',
} as const

export function activityLabel({ kind, conversation }: ActivityItem, t: Translate): string | null {
  if (kind === 'agent_message' || kind === 'human_message') {
    if (conversation?.kind === 'direct') return t('dash.activity.direct')
    return t('dash.activity.message', { conversation: conversation?.title ?? '' })
  }
  const key = lookUp(DEED_KEYS, kind)
  return key ? t(key) : null
}

function openActivityItem({ conversation, messageId, document, card }: ActivityItem): void {
  if (conversation) openConversation(conversation.id, messageId)
  else if (document) openDocument(document.id)
  else if (card) openBoardCard(card.boardId, card.id)
}

interface ActivityFeedProps {
  items: readonly ActivityItem[]
  empty: string
  /** How many show until the person asks for all. */
  initial?: number
}

export function ActivityFeed({ items, empty, initial = items.length }: ActivityFeedProps) {
  const t = useTranslate()
  const [expanded, setExpanded] = useState(false)
  if (items.length === 0) return <EmptyState icon={<IconHistory />}>{empty}</EmptyState>

  return (
    <div className="kv-flush">
      {(expanded ? items : items.slice(0, initial)).map((item) => (
        <ActivityRow key={item.id} item={item} />
      ))}
      {items.length > initial && (
        <Button variant="ghost" size="small" aria-expanded={expanded} onClick={() => setExpanded(!expanded)}>
          {expanded ? t('act.showLess') : t('act.showAll', { n: items.length })}
        </Button>
      )}
    </div>
  )
}

function ActivityRow({ item }: { item: ActivityItem }) {
  const t = useTranslate()
  const ago = useRelativeTime()
  const excerpt = markdownExcerpt(useReferenceNames(item.excerpt ?? ''), EXCERPT_LENGTH)
  const target = item.document?.title ?? item.card?.title
  return (
    <button type="button" className="kv-row kv-feed" onClick={() => openActivityItem(item)}>
      {item.actor && <PersonAvatar person={item.actor} size={36} showStatus={false} />}
      <span className="kv-row-main">
        <span className="kv-feed-line">
          <span className="min-w-0 wrap-anywhere">
            <b>{item.actor?.name ?? t('common.unknown')}</b> {activityLabel(item, t)}
          </span>
          <time dateTime={item.at}>{ago(item.at)}</time>
        </span>
        {target && <span className="kv-cut">{target}</span>}
        {excerpt && <span className="kv-hint line-clamp-2 wrap-anywhere">{excerpt}</span>}
      </span>
    </button>
  )
}
