import { useEffect, useLayoutEffect } from 'react'
import { clockTime } from '@/core/chat/message'
import { useBaseTranslate } from '@/core/i18n'
import { useOpenWhisper } from '@/core/navigation/open-whisper'
import { useWhispers } from '@/core/stores/whispers'
import { GroupAvatar } from '@/ui/avatars/group-avatar'
import { cssVars } from '@/ui/css-vars'
import { IconEye } from '@/ui/icons'
import { ResizeHandle, usePaneWidth } from '@/ui/resize-handle'
import { EmptyState, LoadFailed, Skeleton } from '@/ui/states'
import { extraMembers, type ShownThread, threadTitle, useShownThreads } from './shown-threads'
import { WhisperThreadView } from './whisper-thread-view'
import './whispers.css'

/** The owner's desktop page of the digital employees' private threads. Nothing here writes. */
export function WhispersView() {
  const t = useBaseTranslate()
  const pane = usePaneWidth('sidebar:whispers', 320, { min: 240, max: 520 })
  const threads = useShownThreads()
  const loaded = useWhispers((whispers) => whispers.loaded)
  const { threadId: selectedId, select } = useOpenWhisper()
  const firstId = threads[0]?.id
  useLayoutEffect(() => {
    if (!selectedId && firstId) select(firstId)
  }, [selectedId, firstId, select])
  useEffect(() => void useWhispers.getState().loadList(), [])

  return (
    <div className="kv-split kv-whispers" style={cssVars({ list: `${pane.width}px` })}>
      <section className="kv-list" aria-label={t('whispers.title')}>
        <header className="kv-whispers-head">
          <h1>{t('whispers.title')}</h1>
          <p>
            {t('whispers.subtitle')}
            {loaded && ` · ${threads.length}`}
          </p>
        </header>
        <div className="kv-scroll">
          {!threads.length && <NoThreads />}
          {threads.map((thread) => (
            <ThreadRow key={thread.id} thread={thread} selected={thread.id === selectedId} onSelect={select} />
          ))}
        </div>
        <ResizeHandle {...pane} />
      </section>
      <div className="kv-talk">
        <div className="kv-sheet">
          {selectedId ? <WhisperThreadView key={selectedId} threadId={selectedId} /> : loaded && <WhisperEmptyView />}
        </div>
      </div>
    </div>
  )
}

function NoThreads() {
  const t = useBaseTranslate()
  const { loaded, loadError, loadList } = useWhispers()
  if (loaded) return <EmptyState>{t('whispers.empty')}</EmptyState>
  return loadError ? <LoadFailed error={loadError} onRetry={loadList} /> : <Skeleton height={54} />
}

function ThreadRow(props: { thread: ShownThread; selected: boolean; onSelect(threadId: string): void }) {
  const { thread, selected, onSelect } = props
  const t = useBaseTranslate()
  const extra = extraMembers(thread)
  const members = extra && (extra.isOne ? t('whispers.andOneMore', extra) : t('whispers.andNMore', extra))
  return (
    <button type="button" className="kv-convo" aria-current={selected || undefined} onClick={() => onSelect(thread.id)}>
      <GroupAvatar ps={thread.people} size={44} />
      <span className="kv-convo-main">
        <span className="kv-convo-title">
          <span className="kv-cut">{threadTitle(thread, members)}</span>
        </span>
        <span className="kv-convo-text kv-cut">
          {members || thread.about || t('whispers.privateThread')} · {thread.msgCount}
        </span>
      </span>
      <span className="kv-convo-side">{clockTime(thread.createdAt)}</span>
    </button>
  )
}

function WhisperEmptyView() {
  const t = useBaseTranslate()
  return (
    <EmptyState className="m-auto" icon={<IconEye />} hint={t('whispers.noWhispersBody')}>
      {t('whispers.noWhispers')}
    </EmptyState>
  )
}
