import type { Message } from '@/core/chat/message'
import { useReferenceNames } from '@/core/chat/reference-names'
import { beginningOf } from '@/core/format/excerpts'
import { useBaseTranslate, useTranslate } from '@/core/i18n'
import { useApp } from '@/core/stores/app'
import { useParticipants } from '@/core/stores/participants'

const QUOTE_CHARS = 140

export function QuotedMessage({ msg: { quotedMessageId, quoted } }: { msg: Message }) {
  const t = useBaseTranslate()
  if (!quotedMessageId) return null
  return (
    <button
      type="button"
      className="kv-quote kv-cut"
      title={t('msgview.jumpToOriginal')}
      onClick={() => useApp.getState().jumpToMessage(quotedMessageId)}
    >
      {quoted ? <Quotation {...quoted} /> : t('msgview.messageDeleted')}
    </button>
  )
}

function Quotation({ authorId, authorName, kind, body }: NonNullable<Message['quoted']>) {
  const t = useTranslate()
  const name = useParticipants(({ byId }) => authorName ?? byId[authorId]?.name ?? authorId)
  const text = useReferenceNames(body)
  return (
    <>
      <b>{name}</b> {kind === 'tool' ? t('msgview.toolCall') : beginningOf(text, QUOTE_CHARS)}
    </>
  )
}
