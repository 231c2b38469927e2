import { useBaseTranslate } from '@/core/i18n'
import { useUserId } from '@/core/session/session'
import { typingKey, useMessages } from '@/core/stores/messages'
import { useParticipants } from '@/core/stores/participants'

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
          <span className="kv-dots" aria-hidden>
            <i />
            <i />
            <i />
          </span>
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
  const userId = useUserId()
  const byId = useParticipants((participants) => participants.byId)
  const ids = useMessages((messages) => messages.typing[conversationId])
  const typists = (ids ?? []).flatMap((id) => (id === userId ? [] : (byId[id] ?? [])))
  const activityLabel = useMessages(
    (messages) => messages.typingActivity[typingKey(conversationId, typists[0]?.id ?? '')],
  )
  const names = typists.map(
    ({ name, kind }) => name.trim() || t(kind === 'agent' ? 'mclist.fallbackAgent' : 'mclist.fallbackSomeone'),
  )
  return <TypingIndicator names={names} activityLabel={activityLabel} />
}
