import { useRef, useState } from 'react'
import type { InterviewState } from '@/core/api/live/interviews'
import { useTranslate } from '@/core/i18n'
import { MAX_TOPIC_CHARS, noteCharsLeft, topicLengthError } from '@/core/rules/live/notes'
import { collapseSpaces } from '@/core/rules/values'
import { Badge } from '@/ui/badge'
import { Input } from '@/ui/forms/input'
import { useEscapeToClose } from '@/ui/layers/escape-stack'
import { editorKeyAction, focusAtEnd, refocusLater } from '../editor-keys'
import type { NotesActions, NotesConflict } from '../notes-editor'
import { CharsLeft } from './note-editor'

interface TopicProps {
  state: InterviewState
  actions: NotesActions | null
  pending: boolean
  /** The call is going on, so a topic may still be worked out. */
  live: boolean
  retry: NotesConflict | null
}

export function InterviewTopicRow({ state: { topic, topicSource }, actions, pending, live, retry }: TopicProps) {
  const t = useTranslate()
  const row = useRef<HTMLButtonElement>(null)
  const [text, setText] = useState<string | null>(null)
  const [retried, setRetried] = useState(0)
  if (retry && retry.seq !== retried) {
    setRetried(retry.seq)
    setText(retry.topic ?? '')
  }

  function close() {
    setText(null)
    refocusLater(() => row.current)
  }
  useEscapeToClose(close, actions !== null && text !== null)

  function commit(typed: string) {
    if (topicLengthError(typed)) return
    if (retry || collapseSpaces(typed) !== (topic ?? '')) actions?.editTopic(typed)
    close()
  }

  if (actions && text !== null)
    return (
      <div className="kv-note-editor">
        <div>
          <i>{t('live.topic.label')}</i>
          <Input
            ref={focusAtEnd}
            inputSize="sm"
            aria-label={t('live.topic.label')}
            placeholder={t('live.topic.placeholder')}
            invalid={topicLengthError(text) !== null}
            value={text}
            onChange={({ target }) => setText(target.value)}
            onBlur={() => commit(text)}
            onKeyDown={(event) => {
              if (editorKeyAction(event, false) !== 'save') return
              event.preventDefault()
              commit(text)
            }}
          />
          <CharsLeft left={noteCharsLeft(text, MAX_TOPIC_CHARS)} />
        </div>
        <small>{t('live.topic.editHint')}</small>
      </div>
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
      onClick={() => setText(topic ?? '')}
    >
      {content}
    </button>
  )
}
