import { typistName, useTypists } from '@/core/chat/typists'
import { useBaseTranslate } from '@/core/i18n'
import { typingKey, useMessages } from '@/core/stores/messages'
import { TypingDots } from '@/ui/typing-dots'

interface TypingIndicatorProps {
  names: readonly string[]
  /** Counts only while one participant is at work. */
  activityLabel?: string | null
}

/** Keeps its height while nobody types, so that the composer never moves. */
export function TypingIndicator({ names, activityLabel }: TypingIndicatorProps) {
  const t = useBaseTranslate()
  const [first, second, third] =
    names.length > 3 ? [...names.slice(0, 2), t('msgview.nMore', { n: names.length - 2 })] : names
  const alone = activityLabel ? ` ${activityLabel}…` : t('msgview.typingIs')

  return (
    <p className="kv-typing" role="status">
      {first && (
        <>
          <TypingDots />
          <span className="kv-cut">
            <b>{first}</b>
            {second && t(third ? 'msgview.typingSep' : 'msgview.and')}
            {second && <b>{second}</b>}
            {third && t('msgview.and')}
            {third && <b>{third}</b>}
            {second ? t('msgview.typingAre') : alone}
          </span>
        </>
      )}
    </p>
  )
}

/** Follows the stores by itself, so that a colleague's typing redraws this line and nothing else. */
export function ConversationTyping({ conversationId }: { conversationId: string }) {
  const t = useBaseTranslate()
  const typists = useTypists(conversationId)
  const activityLabel = useMessages(
    (messages) => messages.typingActivity[typingKey(conversationId, typists[0]?.id ?? '')],
  )
  return <TypingIndicator names={typists.map((typist) => typistName(typist, t))} activityLabel={activityLabel} />
}
