import { useBaseTranslate } from '@/core/i18n'
import { useWhispers } from '@/core/stores/whispers'
import { AvatarStack } from '@/ui/avatars/avatar'
import { IconLock } from '@/ui/icons'
import { EmptyState } from '@/ui/states'
import { PhoneHeader } from '../phone/phone-header'
import { ObserverNote } from './observer-note'
import { type ShownThread, threadTitle, useShownThread } from './shown-threads'
import { WhisperLog } from './whisper-log'
import { MobileWhisperMessage, WhisperMessages } from './whisper-messages'
import './whispers.css'

export function MobileWhisperRoom({ threadId, onBack }: { threadId: string; onBack(): void }) {
  const t = useBaseTranslate()
  const thread = useShownThread(threadId)
  const loaded = useWhispers((whispers) => whispers.loaded)
  return (
    <div className="kv-phone kv-phone-sheet">
      <PhoneHeader onBack={onBack}>{thread && <RoomTitle thread={thread} />}</PhoneHeader>
      {thread ? (
        <>
          <ObserverNote mode={t('mwhisp.observerMode')} hint={t('mwhisp.observerSub')} />
          <WhisperLog label={threadTitle(thread)}>
            <WhisperMessages threadId={threadId} emptyText={t('mwhisp.previewNone')} Row={MobileWhisperMessage} />
          </WhisperLog>
          <p className="kv-whisper-prompt kb-aware">
            <IconLock />
            {t('mwhisp.inject')}
          </p>
        </>
      ) : (
        <EmptyState className="m-auto">{t(loaded ? 'mwhisp.closed' : 'mwhisp.loading')}</EmptyState>
      )}
    </div>
  )
}

function RoomTitle({ thread }: { thread: ShownThread }) {
  const t = useBaseTranslate()
  return (
    <div className="kv-phone-title">
      <AvatarStack ps={thread.people} size={28} max={3} />
      <h1 className="kv-cut">
        <b className="kv-cut">{threadTitle(thread)}</b>
        <small>
          <span className="kv-light kv-light-live" />
          {t('mwhisp.observingCount', { n: thread.msgCount })}
        </small>
      </h1>
    </div>
  )
}
