import { type KeyboardEvent, useEffect, useId, useRef, useState, useSyncExternalStore } from 'react'
import { useTranslate } from '@/core/i18n'
import { Button } from '../button'
import { FieldError } from '../forms/form-field'
import { Input, TextArea } from '../forms/input'
import { submitting } from '../forms/submitting'
import { isImeComposing } from '../keyboard'
import { type AskTextRequest, askTextQueue, askTextValid } from './ask-text-queue'
import { takeLostFocus } from './focus'
import { ModalDialog } from './modal-dialog'

/** Cancelling is the layer's. */
function askTextKeyAction(event: KeyboardEvent, multiline?: boolean): 'confirm' | undefined {
  const confirms = multiline ? event.metaKey || event.ctrlKey : !event.shiftKey
  return event.key === 'Enter' && confirms && !isImeComposing(event) ? 'confirm' : undefined
}

export function AskTextHost() {
  const request = useSyncExternalStore(askTextQueue.subscribe, askTextQueue.current)
  return request && <AskTextDialog key={request.id} request={request} />
}

function AskTextDialog({ request: { id, options, returnFocus } }: { request: AskTextRequest }) {
  const t = useTranslate()
  const fieldId = useId()
  const field = useRef<HTMLInputElement & HTMLTextAreaElement>(null)
  const [text, setText] = useState(options.defaultValue ?? '')
  const [attempted, setAttempted] = useState(false)
  const valid = askTextValid(text, options.required)
  const refused = attempted && !valid
  const Field = options.multiline ? TextArea : Input

  useEffect(() => {
    field.current?.focus()
    field.current?.select()
    return () => takeLostFocus(returnFocus)
  }, [returnFocus])

  const cancel = () => askTextQueue.settle(id, null)

  function confirm() {
    if (askTextQueue.settle(id, text)) return
    setAttempted(true)
    field.current?.focus()
  }

  function onKeyDown(event: KeyboardEvent) {
    if (event.target !== field.current) return
    // In a one-line field the browser would submit on any Enter, also on one that is no answer.
    if (!options.multiline && event.key === 'Enter' && event.shiftKey) event.preventDefault()
    if (!askTextKeyAction(event, options.multiline)) return
    event.preventDefault()
    event.stopPropagation()
    confirm()
  }

  return (
    <ModalDialog title={options.title ?? t('askText.title')} width={440} onClose={cancel}>
      <form
        noValidate
        data-kept={!options.multiline || undefined}
        className="kv-field"
        onKeyDown={onKeyDown}
        onSubmit={submitting(confirm)}
      >
        <label htmlFor={fieldId} className="kv-prompt-message">
          {options.message}
        </label>
        <Field
          ref={field}
          id={fieldId}
          value={text}
          placeholder={options.placeholder}
          invalid={refused}
          aria-required={options.required}
          aria-describedby={refused ? `${fieldId}-error` : undefined}
          onChange={(event) => setText(event.target.value)}
          {...(options.multiline && { rows: 4, className: 'resize-none' })}
        />
        {refused && <FieldError id={`${fieldId}-error`}>{t('askText.required')}</FieldError>}
        {options.multiline && <p className="kv-hint">{t('askText.multilineHint')}</p>}
        <div className="kv-actions mt-3 justify-end">
          <Button onClick={cancel}>{t('common.cancel')}</Button>
          <Button type="submit" variant="primary" aria-disabled={!valid}>
            {options.confirmLabel ?? t('askText.confirm')}
          </Button>
        </div>
      </form>
    </ModalDialog>
  )
}
