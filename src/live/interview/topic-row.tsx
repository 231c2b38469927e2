import { useRef, useState } from 'react'
import type { InterviewState } from '@/core/api/live/interviews'
import { useTranslate } from '@/core/i18n'
import { MAX_TOPIC_CHARS, topicLengthError } from '@/core/rules/live/notes'
import { codePointCount, collapseSpaces } from '@/core/rules/values'
import { Badge } from '@/ui/badge'
import { Input } from '@/ui/forms/input'
import { useEscapeToClose } from '@/ui/layers/escape-stack'
import { takeLostFocusLater } from '@/ui/layers/focus'
import { focusAtEnd, handleEditorKey, offerFocus, useTakenAway } from '../editor-keys'
import type { NotesActions, NotesConflict } from '../notes-editor'
import { CharsLeft } from './note-editor'

const TOPIC_COUNTER_BELOW = 20

interface TopicProps {
  state: InterviewState
  actions: NotesActions | null
  pending: boolean
  /** The call is going on, so a topic may still be worked out. */
  live: boolean
  /** A topic that was refused. */
  retry: NotesConflict | undefined
}

export function InterviewTopicRow({ state: { topic, topicSource }, actions, pending, live, retry }: TopicProps) {
  const t = useTranslate()
  const row = useRef<HTMLButtonElement>(null)
  /** What the open editor began with. A text that was refused is sent again even unchanged. */
  const [open, setOpen] = useState<{ initial: string; retry: boolean; seq?: number } | null>(null)
  const [retried, setRetried] = useState(0)
  if (retry && retry.seq !== retried) {
    setRetried(retry.seq)
    // What the person has begun since is newer.
    setOpen(open ? { ...open, retry: true } : { initial: retry.topic ?? '', retry: true, seq: retry.seq })
  }

  function close() {
    setOpen(null)
    takeLostFocusLater(() => row.current)
  }

  if (actions && open)
    return (
      <TopicEditor
        // A refusal may come within the press that saved the text: the editor would go on as one that is done with.
        key={open.seq}
        {...open}
        onSave={(typed) => {
          // Somebody else may have changed the topic since it was opened.
          if (open.retry || collapseSpaces(typed) !== open.initial) actions.editTopic(typed, open.initial)
          close()
        }}
        onCancel={() => {
          // Otherwise it would be left in the chat as the call ends.
          if (open.retry) actions.dismissConflict()
          close()
        }}
      />
    )

  const shown = topic ?? t(live ? 'live.topic.unknownLive' : 'live.topic.none')
  const content = (
    <>
      <i>{t('live.topic.label')}</i>
      <span>
        {topic ? <b>{topic}</b> : <i>{shown}</i>}
        {topic && topicSource === 'host' && (
          <Badge compact tone="gray">
            {t('live.topic.fromHost')}
          </Badge>
        )}
      </span>
    </>
  )
  if (!actions) return <p className="kv-topic">{content}</p>
  return (
    <button
      ref={row}
      type="button"
      className="kv-topic"
      data-pending={pending || undefined}
      title={t(pending ? 'live.notes.saving' : 'live.topic.editTitle')}
      aria-label={`${t('live.topic.editTitle')}：${shown}`}
      onClick={() => setOpen({ initial: topic ?? '', retry: false })}
    >
      {content}
    </button>
  )
}

interface EditorProps {
  initial: string
  retry: boolean
  onSave(text: string): void
  onCancel(): void
}

function TopicEditor({ initial, retry, onSave, onCancel }: EditorProps) {
  const t = useTranslate()
  const [text, setText] = useState(initial)
  const isTooLong = topicLengthError(text) !== null
  const left = MAX_TOPIC_CHARS - codePointCount(text)
  const settled = useTakenAway(() => onSave(text))
  useEscapeToClose(cancel)

  function cancel() {
    settled()
    onCancel()
  }

  function commit() {
    if (isTooLong) return
    settled()
    onSave(text)
  }

  return (
    <div className="kv-note-editor">
      <div>
        <i>{t('live.topic.label')}</i>
        <Input
          ref={retry ? offerFocus : focusAtEnd}
          inputSize="sm"
          aria-label={t('live.topic.label')}
          placeholder={t('live.topic.placeholder')}
          invalid={isTooLong}
          value={text}
          onChange={({ target }) => setText(target.value)}
          // Looking something up in another window is no leaving.
          onBlur={({ target }) => target === document.activeElement || commit()}
          onKeyDown={(event) => handleEditorKey(event, false, { save: commit, cancel })}
        />
        <CharsLeft left={left < TOPIC_COUNTER_BELOW ? left : null} />
      </div>
      <small>{t('live.topic.editHint')}</small>
    </div>
  )
}
