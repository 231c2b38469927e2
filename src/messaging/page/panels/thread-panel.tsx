import { memo, useMemo, useRef } from 'react'
import type { Message } from '@/core/chat/message'
import type { Participant } from '@/core/chat/participant'
import { type Thread, useThread } from '@/core/chat/thread'
import { useBaseTranslate } from '@/core/i18n'
import { useApp } from '@/core/stores/app'
import { useParticipants } from '@/core/stores/participants'
import { IconButton } from '@/ui/button'
import { IconClose } from '@/ui/icons'
import { useReturnFocus } from '@/ui/layers/focus'
import { LoadFailed } from '@/ui/states'
import { MessageComposer } from '../../composer/message-composer'
import { ComposerGates } from '../../gates/composer-gates'
import { MessageItem } from '../../render/message-item'
import { MessageScroller, type MessageScrollerHandle } from '../scroller/message-scroller'
import { useShowOwnMessage } from '../use-show-own-message'
import './panels.css'

const placeholderAuthor = (id: string): Participant => ({
  id,
  name: id,
  kind: 'human',
  initial: id.charAt(0).toUpperCase() || '?',
  avatarBg: 'var(--resting)',
  avatarUrl: null,
  status: 'avail',
})

export function ThreadPanel({ onClose }: { onClose(): void }) {
  const open = useApp((app) => app.openThread)
  return open && <OpenThread key={open.rootId} {...open} onClose={onClose} />
}

export function OpenThread({ convoId, rootId, onClose }: { convoId: string; rootId: string; onClose(): void }) {
  const t = useBaseTranslate()
  const thread = useThread(convoId, rootId)
  const { root, replies } = thread
  const messages = useMemo(() => (root ? [root, ...replies] : []), [root, replies])
  const rootAuthor = useParticipants(({ byId }) => root && (byId[root.authorId]?.name ?? root.authorId))
  const scroller = useRef<MessageScrollerHandle>(null)
  useShowOwnMessage(messages, scroller)
  useReturnFocus()

  return (
    <aside className="kv-sheet kv-thread-panel" aria-label={t('thread.title')}>
      <header className="kv-chat-head">
        <div>
          <h2>{t('thread.title')}</h2>
          <p className="kv-chat-about">
            {replies.length} {t(replies.length === 1 ? 'thread.reply' : 'thread.replyPlural')}
          </p>
        </div>
        <IconButton label={t('thread.close')} onClick={onClose}>
          <IconClose />
        </IconButton>
      </header>
      <MessageScroller ref={scroller} label={t('thread.replies')} messages={messages}>
        {(message) => (message === root ? <Root message={message} thread={thread} /> : <Bubble message={message} />)}
      </MessageScroller>
      <ComposerGates conversationId={convoId}>
        <p className="kv-thread-target kv-cut">
          {t('thread.replyingTo')} <b>{rootAuthor}</b>
        </p>
        <MessageComposer conversationId={convoId} threadRootId={rootId} placeholder={t('thread.placeholder')} />
      </ComposerGates>
    </aside>
  )
}

function Root({ message, thread: { replies, loading, error, reload } }: { message: Message; thread: Thread }) {
  const t = useBaseTranslate()
  const note = loading ? t('thread.loading') : !error && !replies.length && t('thread.empty')
  return (
    <>
      <div className="kv-thread-root">
        <Bubble message={message} />
      </div>
      <p className="kv-divider">{t('thread.replies')}</p>
      {note && <p className="kv-system">{note}</p>}
      {error && !loading && <LoadFailed error={error} onRetry={reload} />}
    </>
  )
}

const Bubble = memo(({ message }: { message: Message }) => {
  const author = useParticipants(({ byId }) => byId[message.authorId]) ?? placeholderAuthor(message.authorId)
  return <MessageItem msg={message} author={author} animate={false} />
})
