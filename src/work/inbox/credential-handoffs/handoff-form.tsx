import { useEffect, useRef, useState } from 'react'
import { extendedApi } from '@/core/api/extended'
import type { Credential } from '@/core/api/inbox/connections'
import type { CredentialHandoff } from '@/core/api/inbox/credential-handoffs'
import { errorMessage } from '@/core/errors'
import { type Translate, useTranslate } from '@/core/i18n'
import { handoffReplaces } from '@/core/rules/inbox/credential-handoffs'
import { isOneOf, lookUp } from '@/core/rules/values'
import { errorCode, errorStatus } from '@/core/transport/api-error'
import { Button } from '@/ui/button'
import { CredentialFields, useCredentialDraft } from '@/ui/forms/credential-fields'
import { submitting } from '@/ui/forms/submitting'
import { InfoNote } from '@/ui/info-note'
import { takeLostFocus, takeLostFocusLater } from '@/ui/layers/focus'
import type { useRequest } from '@/ui/use-request'

const ERROR_KEYS = {
  submit_in_progress: 'handoff.err.inProgress',
  invalid_credential: 'conn.err.invalid',
  handoff_closed: 'handoff.err.closed',
  handoff_expired: 'handoff.err.closed',
  not_assignee: 'handoff.err.closed',
  plain_http_disabled: 'handoff.err.plainHttp',
  credential_store_unavailable: 'conn.err.store',
} as const

const WORDED_BY_SERVER = ['credential_rejected', 'too_many_attempts']
const CLOSES_FORM = ['handoff_closed', 'handoff_expired', 'too_many_attempts']

export function handoffErrorText(t: Translate, failure: unknown): string {
  const code = errorCode(failure)
  const detail = errorMessage(failure)
  if (isOneOf(WORDED_BY_SERVER, code)) return detail.replace(` (${errorStatus(failure)})`, '')
  return t(lookUp(ERROR_KEYS, code) ?? 'handoff.err.other', { detail })
}

interface CredentialHandoffFormProps {
  card: CredentialHandoff
  /** The card's, since it shows the failure that closes this form. */
  submission: ReturnType<typeof useRequest>
  /** Without a record when the server has closed the request. */
  onDone(card?: CredentialHandoff): void
  onCancel(): void
}

export function CredentialHandoffForm({ card, submission, onDone, onCancel }: CredentialHandoffFormProps) {
  const t = useTranslate()
  const { busy, error, run, setError } = submission
  const draft = useCredentialDraft(card.fill?.credentialKinds ?? [], 'password')
  /** Held only while the person is asked whether to save it untested. */
  const [kept, setKept] = useState<Credential | null>(null)
  const replaces = handoffReplaces(card)

  // What had the focus was disabled, unless the person is writing somewhere else by now: that is no password.
  const form = useRef<HTMLFormElement>(null)
  useEffect(() => {
    if (error && !busy) takeLostFocusLater(form.current?.querySelector<HTMLElement>('[type="password"], textarea'))
  }, [error, busy])

  const submit = (credential: Credential, saveUnverified = false) =>
    run(async () => {
      setKept(null)
      try {
        onDone((await extendedApi.submitHandoff(card.id, credential, saveUnverified)).card)
      } catch (failure) {
        if (errorCode(failure) === 'save_before_test') return setKept(credential)
        if (isOneOf(CLOSES_FORM, errorCode(failure))) onDone()
        throw failure
      }
    })

  function cancel() {
    setError(null)
    onCancel()
  }

  return (
    <form
      ref={form}
      className="kv-inbox-form"
      onSubmit={submitting(() => {
        if (draft.isComplete) void submit(draft.take())
      })}
    >
      <CredentialFields draft={draft} disabled={busy || kept !== null} autofill autoFocus />
      <p className="kv-hint">{t(replaces ? 'handoff.formHint.replace' : 'handoff.formHint')}</p>
      {kept ? (
        <>
          <InfoNote tone="warn" role="alert">
            {t(replaces ? 'handoff.saveFirst.replace' : 'handoff.saveFirst')}
          </InfoNote>
          <div className="kv-actions">
            <Button ref={takeLostFocus} variant="primary" onClick={() => submit(kept, true)}>
              {t('handoff.saveFirst.confirm')}
            </Button>
            <Button onClick={() => setKept(null)}>{t('conn.cancel')}</Button>
          </div>
        </>
      ) : (
        <div className="kv-actions">
          <Button type="submit" variant="primary" busy={busy} disabled={!busy && !draft.isComplete}>
            {t(busy ? 'handoff.testing' : 'handoff.submit')}
          </Button>
          <Button disabled={busy} onClick={cancel}>
            {t('conn.cancel')}
          </Button>
        </div>
      )}
    </form>
  )
}
