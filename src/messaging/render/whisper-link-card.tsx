import type { Message } from '@/core/chat/message'
import { useBaseTranslate, useTranslate } from '@/core/i18n'
import { openWhisperBetween } from '@/core/navigation/open-whisper'
import { useCompanyRole } from '@/core/stores/company-role'
import { useParticipants } from '@/core/stores/participants'
import { Badge } from '@/ui/badge'
import { IconChatDots } from '@/ui/icons'
import './whisper-link-card.css'

/** It quotes a private thread, and only the company's owner may read those. */
export function WhisperLinkCard({ msg: { id, whisperLink } }: { msg: Message }) {
  const t = useTranslate()
  const tBase = useBaseTranslate()
  const isOwner = useCompanyRole() === 'owner'
  const byId = useParticipants((participants) => participants.byId)
  if (!whisperLink || !isOwner) return null
  const { pair, snippet, count } = whisperLink
  return (
    <button id={`said-${id}`} type="button" className="kv-whisper-link" onClick={() => openWhisperBetween(pair)}>
      <IconChatDots />
      <span className="kv-row-main">
        <b>{byId[pair[0]]?.name}</b>
        {tBase('msgview.and')}
        <b>{byId[pair[1]]?.name}</b>
        {tBase('msgview.whisperingSuffix')} <em>{snippet}</em> · {t('msgview.messageCount', { n: count })}
      </span>
      <Badge tone="purple">{tBase('msgview.peekArrow')}</Badge>
    </button>
  )
}
