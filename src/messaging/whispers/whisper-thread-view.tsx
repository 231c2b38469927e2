import { clockTime } from '@/core/chat/message'
import { useBaseTranslate } from '@/core/i18n'
import { Avatar, AvatarStack } from '@/ui/avatars/avatar'
import { useMyself } from '@/ui/avatars/use-myself'
import { ObserverNote } from './observer-note'
import { threadTitle, useShownThread } from './shown-threads'
import { WhisperLog } from './whisper-log'
import { WhisperMessageRow, WhisperMessages } from './whisper-messages'

export function WhisperThreadView({ threadId }: { threadId: string }) {
  const t = useBaseTranslate()
  const thread = useShownThread(threadId)
  const me = useMyself()
  if (!thread) return null
  const { isGroup, people, about } = thread
  const time = clockTime(thread.createdAt)

  return (
    <>
      <header className="kv-chat-head kv-whisper-head">
        <AvatarStack ps={people} size={isGroup ? 36 : 44} max={4} />
        <div>
          <h2 className="kv-cut">{threadTitle(thread)}</h2>
          <p className="kv-cut">
            {isGroup ? t('whisper.nAgents', { n: people.length }) : about || t('whisper.privateThread')}
            {' · '}
            {t('whisper.startedAt', { time })}
          </p>
        </div>
        <ObserverNote mode={t('whisper.observerMode')} hint={t('whisper.observerHint')} />
      </header>
      <WhisperLog label={threadTitle(thread)}>
        <WhisperDivider label={t('whisper.openedAt', { time })} />
        <WhisperMessages threadId={threadId} emptyText={t('whisper.noMessages')} Row={WhisperMessageRow} />
      </WhisperLog>
      <p className="kv-whisper-prompt">
        <Avatar p={me} size={26} showStatus={false} />
        {t('whisper.injectPrompt')}
      </p>
    </>
  )
}

const WhisperDivider = ({ label }: { label: string }) => <p className="kv-divider uppercase">— {label} —</p>
