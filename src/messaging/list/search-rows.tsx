import type { MessageHit, RoomHit } from '@/core/api/chat/search'
import type { Person } from '@/core/api/company/participants'
import { useReferenceNames } from '@/core/chat/reference-names'
import { plainPreviewText } from '@/core/format/excerpts'
import { useDateTimeFormatter } from '@/core/format/use-time'
import { useBaseTranslate, useTranslate } from '@/core/i18n'
import { lookUp } from '@/core/rules/values'
import { Avatar } from '@/ui/avatars/avatar'
import { Badge } from '@/ui/badge'
import { highlightMatches } from '@/ui/highlight-matches'
import { RowText } from '@/ui/row-text'
import { memberCountText, roleText } from '../groups/member-texts'
import { ConversationAvatar } from './conversation-avatar'

const KIND_KEYS = { whisper: 'convo.kindWhisper', group: 'convo.kindGroup' } as const

interface RowProps<Hit> {
  hit: Hit
  query: string
}

export function PersonSearchRow({ hit, query }: RowProps<Person>) {
  const t = useBaseTranslate()
  const isAgent = hit.kind === 'agent'
  return (
    <>
      <span className="flex" aria-hidden>
        <Avatar p={hit} size={36} showStatus={false} />
      </span>
      <RowText title={highlightMatches(hit.name, query)} meta={roleText(hit, t)} />
      <Badge tone={isAgent ? 'blue' : 'gray'} compact>
        {t(isAgent ? 'group.kindAgent' : 'group.kindHuman')}
      </Badge>
    </>
  )
}

export function ConversationSearchRow({ hit, query }: RowProps<RoomHit>) {
  const t = useBaseTranslate()
  const kindKey = lookUp(KIND_KEYS, hit.kind)
  return (
    <>
      <ConversationAvatar conversation={hit} size={36} showStatus={false} />
      <RowText
        title={highlightMatches(hit.title, query)}
        meta={(kindKey ? t(kindKey) : '') + memberCountText(hit, t)}
      />
    </>
  )
}

export function MessageSearchRow({ hit, query }: RowProps<MessageHit>) {
  const t = useBaseTranslate()
  const product = useTranslate()
  const formatTime = useDateTimeFormatter()
  const text = plainPreviewText(useReferenceNames(hit.snippet))
  return (
    <span className="kv-row-main">
      <span className="kv-found-place">
        <span className="kv-cut">
          {t('convo.inConvo')} <b>{hit.conversationTitle}</b>
        </span>
        <time>{formatTime(hit.createdAt)}</time>
      </span>
      <span className="line-clamp-2 wrap-anywhere">
        <span className="kv-secondary">
          {product('chat.preview.said', { author: hit.authorName ?? t('convo.unknown'), content: '' })}
        </span>
        {highlightMatches(text, query)}
      </span>
    </span>
  )
}
