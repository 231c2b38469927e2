import { useEffect } from 'react'
import { conversationPreview } from '@/core/chat/preview'
import { useReferenceNames } from '@/core/chat/reference-names'
import { beginningOf } from '@/core/format/excerpts'
import { formatListTime } from '@/core/format/relative-time'
import { useBaseTranslate, useLocaleCode } from '@/core/i18n'
import { useParticipants } from '@/core/stores/participants'
import { selectWhisperMessages, useWhispers } from '@/core/stores/whispers'
import { GroupAvatar } from '@/ui/avatars/group-avatar'
import { IconEye } from '@/ui/icons'
import { EmptyState, LoadFailed } from '@/ui/states'
import { Pressable } from '@/ui/touch/pressable'
import { PullToRefresh } from '@/ui/touch/pull-to-refresh'
import { extraMembers, type ShownThread, threadTitle, useShownThreads } from './shown-threads'
import './whispers.css'

const PREVIEW_LENGTH = 140

interface Selecting {
  onSelect(threadId: string): void
}

export function MobileWhispersList({ onSelect }: Selecting) {
  const t = useBaseTranslate()
  const threads = useShownThreads()
  const loadList = useWhispers((whispers) => whispers.loadList)
  useEffect(() => {
    if (!useWhispers.getState().loaded) void loadList()
  }, [loadList])

  return (
    <div className="kv-phone">
      <header className="kv-phone-head kv-whispers-phone-head">
        <IconEye />
        <h1 className="kv-cut">{t('mwhisp.title')}</h1>
        <span className="kv-badge kv-tone-purple">
          <span className="kv-light kv-light-live" />
          {t('mwhisp.observing')}
        </span>
      </header>
      <p className="kv-whispers-sub">{t('mwhisp.headerSub')}</p>
      <PullToRefresh onRefresh={loadList}>
        <div className="kv-phone-paper">
          {!threads.length && <NoThreads />}
          {threads.map((thread) => (
            <WhisperPairRow key={thread.id} thread={thread} onSelect={onSelect} />
          ))}
        </div>
      </PullToRefresh>
    </div>
  )
}

function NoThreads() {
  const t = useBaseTranslate()
  const { loaded, loadError, loadList } = useWhispers()
  if (!loaded && loadError) return <LoadFailed error={loadError} onRetry={loadList} />
  return <EmptyState icon={<IconEye />}>{t(loaded ? 'mwhisp.empty' : 'mwhisp.loading')}</EmptyState>
}

function WhisperPairRow({ thread, onSelect }: Selecting & { thread: ShownThread }) {
  const t = useBaseTranslate()
  const locale = useLocaleCode()
  const extra = extraMembers(thread)
  const members = extra && t(extra.isOne ? 'mwhisp.moreOne' : 'mwhisp.moreN', { ...extra, c: extra.b })
  return (
    <Pressable className="kv-convo" scale={0.985} onClick={() => onSelect(thread.id)}>
      <GroupAvatar ps={thread.people} size={48} />
      <span className="kv-convo-main">
        <span className="kv-convo-title">
          <span className="kv-cut">{threadTitle(thread, members)}</span>
        </span>
        <WhisperLastMessagePreview thread={thread} />
      </span>
      <span className="kv-convo-side">
        {formatListTime(thread.updatedAt, locale)}
        {thread.msgCount > 0 && (
          <span className="kv-badge kv-badge-compact kv-tone-gray">
            <IconEye />
            {thread.msgCount}
          </span>
        )}
      </span>
    </Pressable>
  )
}

function WhisperLastMessagePreview({ thread }: { thread: ShownThread }) {
  const t = useBaseTranslate()
  const last = useWhispers((whispers) => selectWhisperMessages(whispers, thread.id).at(-1))
  // A notice's body is data, which only the conversation list's own words can tell.
  const text = useParticipants(() =>
    last && last.kind !== 'text' ? conversationPreview({ ...last, tool: last.tool ?? undefined }) : last?.body,
  )
  const preview = beginningOf(useReferenceNames(text ?? ''), PREVIEW_LENGTH)
  // Messages are fetched when their thread is opened: until then, none held doesn't mean none written.
  const unopened = thread.msgCount > 0 ? thread.about || t('whispers.privateThread') : t('mwhisp.previewNone')
  return <span className="kv-convo-text kv-cut">{last ? preview || '…' : unopened}</span>
}
