import type { Conversation } from '@/core/chat/conversation'
import { useReferenceNames } from '@/core/chat/reference-names'
import { typistName, useTypists } from '@/core/chat/typists'
import { isMobileNow } from '@/core/device/window-size'
import { plainPreviewText } from '@/core/format/excerpts'
import { type BaseTranslate, useBaseTranslate } from '@/core/i18n'
import { EmoticonText } from '@/ui/emoji/animated-emoji'
import { TypingDots } from '@/ui/typing-dots'

function typingText([a = '', b, ...more]: string[], t: BaseTranslate): string {
  if (!b) return t('convo.typingOne', { name: a })
  if (!more.length) return t('convo.typingTwo', { a, b })
  const n = more.length + 1
  return isMobileNow() ? t('mclist.typingMore', { name: a, n }) : t('convo.typingMore', { a, n })
}

/** A row's second line: who is writing, else what was said last. */
export function ConversationPreview({ conversation }: { conversation: Pick<Conversation, 'id' | 'preview'> }) {
  const t = useBaseTranslate()
  const preview = useReferenceNames(conversation.preview)
  const names = useTypists(conversation.id).map((typist) => typistName(typist, t))
  return (
    <span className="kv-convo-text kv-cut">
      {names.length > 0 ? (
        <>
          <TypingDots />
          {typingText(names, t)}
        </>
      ) : (
        <EmoticonText body={plainPreviewText(preview)} />
      )}
    </span>
  )
}
