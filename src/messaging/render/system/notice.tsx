import type { SystemMessageBody } from '@/core/api/chat/messages'
import type { Message } from '@/core/chat/message'
import { useTranslate } from '@/core/i18n'
import { Slot } from '@/core/registry'
import {
  engineFailureOfNotice,
  messageTimestamp,
  noticeHint,
  parseWalletNotice,
  walletRecoveredText,
} from '@/core/rules/chat/notices'
import { nonEmptyText } from '@/core/rules/values'
import { IconWarning } from '@/ui/icons'
import { EngineFailureNotice } from './engine-failure-notice'

interface NoticeProps {
  body: SystemMessageBody
  text: string
  msg: Message
}

export function Notice({ body, text, msg }: NoticeProps) {
  const t = useTranslate()
  const { noticeKind } = body
  const itemId = nonEmptyText(body.itemId)
  const failure = engineFailureOfNotice(body)
  const postedAt = messageTimestamp(msg)
  const plain = <p className="kv-note kv-notice">{text}</p>

  if (noticeKind === 'knowledge_review' && itemId) {
    return <Slot name="KnowledgeReviewCard" props={{ itemId, fallbackText: text }} fallback={plain} />
  }
  if (failure) return <EngineFailureNotice failure={failure} agentId={msg.authorId} postedAt={postedAt} />
  if (noticeKind === 'handoff_status') return <p className="kv-system kv-notice">🔒 {text}</p>
  if (parseWalletNotice(body)?.stale) return <p className="kv-system">{walletRecoveredText(postedAt, t)}</p>
  if (noticeKind === 'knowledge_consent') {
    if (!itemId) return <Slot name="KnowledgeConsentNotice" props={{ text }} fallback={plain} />
    return <Slot name="KnowledgeConsentCard" props={{ itemId, fallbackText: text }} fallback={plain} />
  }
  return (
    <p className="kv-note kv-note-warn kv-notice flex gap-2">
      <IconWarning />
      {noticeHint(noticeKind, text)}
    </p>
  )
}
