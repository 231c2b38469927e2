import { type KeyboardEvent, useRef, useState } from 'react'
import { flushSync } from 'react-dom'
import { api } from '@/core/api'
import type { PollMode } from '@/core/api/chat/messages'
import { errorMessage } from '@/core/errors'
import { useBaseTranslate, useTranslate } from '@/core/i18n'
import {
  MAX_POLL_OPTIONS,
  MIN_POLL_OPTIONS,
  POLL_EXPIRY_LABELS,
  type PollExpiry,
  pollExpiryMinutes,
} from '@/core/rules/chat/polls'
import { isBlank } from '@/core/text/invisible'
import { Button, IconButton } from '@/ui/button'
import { FieldError } from '@/ui/forms/form-field'
import { Input } from '@/ui/forms/input'
import { IconBarChart, IconClose } from '@/ui/icons'
import { runKeyAction } from '@/ui/keyboard'
import { showWayOut, useEscapeToClose } from '@/ui/layers/escape-stack'
import { useInitialFocus } from '@/ui/layers/focus'
import { FilterChips, Segments } from '@/ui/segments'
import { useRequest } from '@/ui/use-request'
import './poll-composer.css'

const QUESTION_MAX = 280
const OPTION_MAX = 120
const MODES = ['single', 'multi'] as const
const EXPIRIES = Object.keys(POLL_EXPIRY_LABELS) as PollExpiry[]

let lastOptionId = 0
const emptyOption = () => ({ id: ++lastOptionId, text: '' })

/** `onClose` follows a poll that was posted as well as one that was given up. */
export function PollComposer({ conversationId, onClose }: { conversationId: string; onClose(): void }) {
  const t = useTranslate()
  const base = useBaseTranslate()
  const card = useRef<HTMLElement>(null)
  const [question, setQuestion] = useState('')
  const [options, setOptions] = useState(() => Array.from({ length: MIN_POLL_OPTIONS }, emptyOption))
  const [mode, setMode] = useState<PollMode>('single')
  const [expiry, setExpiry] = useState<PollExpiry>('1d')
  const { busy, error, run } = useRequest((failure) => errorMessage(failure) || base('poll.failedToCreate'))
  useEscapeToClose(() => showWayOut(card.current) || onClose())
  useInitialFocus(card)

  const filled = options.map(({ text }) => text.trim()).filter((text) => !isBlank(text))
  const complete = !isBlank(question) && filled.length >= MIN_POLL_OPTIONS
  const canAdd = options.length < MAX_POLL_OPTIONS
  const canRemove = options.length > MIN_POLL_OPTIONS

  const focusOption = (index: number) => card.current?.querySelectorAll<HTMLElement>('li input')[index]?.focus()

  function addOption() {
    flushSync(() => setOptions([...options, emptyOption()]))
    focusOption(options.length)
  }

  function removeOption(index: number) {
    flushSync(() => setOptions(options.toSpliced(index, 1)))
    focusOption(Math.max(0, index - 1))
  }

  async function submit() {
    if (!complete || busy) return
    await run(async () => {
      const expiresInMinutes = pollExpiryMinutes(expiry)
      await api.createPoll({ conversationId, question: question.trim(), mode, options: filled, expiresInMinutes })
    }, onClose)
  }

  function handleOptionKey(event: KeyboardEvent, index: number, text: string) {
    function goOn() {
      if (index < options.length - 1) focusOption(index + 1)
      else if (canAdd && !isBlank(text)) addOption()
      else void submit()
    }
    runKeyAction(event, {
      Enter: event.shiftKey ? undefined : goOn,
      Backspace: canRemove && !text ? () => removeOption(index) : undefined,
    })
  }

  return (
    <section ref={card} className="kv-composer kv-new-poll" aria-label={base('poll.title')}>
      <header>
        <IconBarChart />
        <h2>{base('poll.title')}</h2>
        <IconButton data-way-out label={base('poll.cancelAria')} onClick={onClose}>
          <IconClose />
        </IconButton>
      </header>
      <Input
        data-autofocus
        aria-label={base('poll.questionPh')}
        placeholder={base('poll.questionPh')}
        maxLength={QUESTION_MAX}
        value={question}
        onChange={(event) => setQuestion(event.target.value)}
        onKeyDown={(event) => event.shiftKey || runKeyAction(event, { Enter: () => focusOption(0) })}
      />
      <ol data-mode={mode}>
        {options.map(({ id, text }, index) => (
          <li key={id}>
            <input
              aria-label={t('chat.newPoll.option', { n: index + 1 })}
              placeholder={t('chat.newPoll.option', { n: index + 1 })}
              maxLength={OPTION_MAX}
              value={text}
              onChange={(event) => setOptions(options.with(index, { id, text: event.target.value }))}
              onKeyDown={(event) => handleOptionKey(event, index, text)}
            />
            {canRemove && (
              <IconButton
                label={base('poll.removeOptAria')}
                className="kv-on-hover"
                onClick={() => removeOption(index)}
              >
                <IconClose />
              </IconButton>
            )}
          </li>
        ))}
      </ol>
      {canAdd && (
        <Button variant="ghost" size="small" className="justify-self-start" onClick={addOption}>
          {t('chat.newPoll.addOption')}
        </Button>
      )}
      {error && <FieldError>{error}</FieldError>}
      <footer>
        <Segments
          label={t('chat.newPoll.mode')}
          choices={MODES.map((key) => ({ key, label: t(`chat.newPoll.${key}`) }))}
          value={mode}
          onChange={setMode}
        />
        <span className="kv-hint">· {t('chat.newPoll.expires')}</span>
        <FilterChips
          label={t('chat.newPoll.expires')}
          choices={EXPIRIES.map((key) => ({ key, label: t(POLL_EXPIRY_LABELS[key]) }))}
          value={expiry}
          onChange={setExpiry}
        />
        <div className="kv-actions ml-auto">
          <Button variant="ghost" onClick={onClose}>
            {t('common.cancel')}
          </Button>
          <Button variant="primary" disabled={!complete} busy={busy} onClick={submit}>
            {t(busy ? 'chat.newPoll.posting' : 'chat.newPoll.post')}
          </Button>
        </div>
      </footer>
    </section>
  )
}
