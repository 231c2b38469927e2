import { type FormEvent, useEffect, useRef } from 'react'
import type { WebLoginField } from '@/core/api/inbox/web-logins'
import { useSecondsLeft } from '@/core/format/use-time'
import { useTranslate } from '@/core/i18n'
import { WEB_LOGIN_MAX_FIELD_CHARS } from '@/core/rules/inbox/web-logins'
import { Button } from '@/ui/button'
import { FieldError, FormField } from '@/ui/forms/form-field'
import { Input } from '@/ui/forms/input'
import { InfoNote } from '@/ui/info-note'
import { accountValues, type LiveLogin, needsPage, shownFields } from './session-state'
import type { LoginControls } from './use-login-session'

const FIELD_LOOKS = {
  text: { label: 'webLogin.fieldAccount', autoComplete: 'username' },
  email: { label: 'webLogin.fieldAccount', type: 'email', autoComplete: 'username' },
  password: { label: 'webLogin.fieldPassword', type: 'password', autoComplete: 'current-password' },
  code: { label: 'webLogin.fieldCode', inputMode: 'numeric', autoComplete: 'one-time-code' },
  captcha: { label: 'webLogin.fieldCode', autoComplete: 'off' },
} as const

interface PartProps {
  live: LiveLogin
  controls: LoginControls
}

type SessionFormProps = PartProps & { agent: string; mayOperate: boolean; narrow: boolean }

export function SessionForm({ live, controls, agent, mayOperate, narrow }: SessionFormProps) {
  const t = useTranslate()
  const { form, submitting } = live
  const { step, switches } = form
  const fields = shownFields(form)
  const showsQr = form.qr !== null && (fields.length === 0 || live.qrChosen)
  const offersQr = form.qr !== null && !showsQr
  const codeField = form.sendCode ? fields.find(({ kind }) => kind === 'code') : undefined

  // Each form arrives with disabled fields, which have lost the focus. On a phone the keyboard would cover the page.
  const element = useRef<HTMLFormElement>(null)
  // biome-ignore lint/correctness/useExhaustiveDependencies: new fields are the reason
  useEffect(() => {
    const inputs = [...(element.current?.querySelectorAll('input') ?? [])]
    if (!narrow) (inputs.find(({ value }) => !value) ?? inputs[0])?.focus()
  }, [form.fields, narrow])

  function fill(event: FormEvent) {
    event.preventDefault()
    if (fields.length === 0 || submitting) return
    controls.send({ t: 'fill', step, values: Object.fromEntries(fields.map(({ id }) => [id, live.values[id] ?? ''])) })
    controls.change(() => ({ submitting: true, filled: true }))
  }

  function switchTo(to: string) {
    controls.send({ t: 'switch', step, to })
    controls.change(() => ({ submitting: true }))
  }

  return (
    <form ref={element} className="kv-inbox-form" noValidate onSubmit={fill}>
      {form.error && (form.answered ? <FieldError>{form.error}</FieldError> : <InfoNote>{form.error}</InfoNote>)}
      {fields.map((field) => (
        <Field
          key={`${step}:${field.id}`}
          field={field}
          live={live}
          controls={controls}
          sendsCode={field === codeField}
        />
      ))}
      {showsQr && (
        <div className="kv-login-qr">
          <img src={form.qr ?? undefined} alt={t('webLogin.qrAlt')} />
          <p className="kv-secondary">{t('webLogin.qrScan', { agent })}</p>
          {narrow && <p className="kv-hint">{t('webLogin.qrOnPhone')}</p>}
        </div>
      )}
      {!form.qr && form.qrGone && <InfoNote role="status">{t('webLogin.qrGone')}</InfoNote>}
      {(switches.length > 0 || offersQr) && (
        <div className="kv-actions">
          <span className="kv-hint">{t('webLogin.switchTo')}</span>
          {offersQr && (
            <Button size="small" onClick={() => controls.change(() => ({ qrChosen: true }))}>
              {t('webLogin.qrShow')}
            </Button>
          )}
          {switches.map(({ id, label }) => (
            <Button key={id} size="small" disabled={submitting} onClick={() => switchTo(id)}>
              {label}
            </Button>
          ))}
        </div>
      )}
      {needsPage(form) && switches.length === 0 && (
        <InfoNote tone="warn">{t(mayOperate ? 'webLogin.needsPage' : 'webLogin.needsAdmin')}</InfoNote>
      )}
      {fields.length > 0 && (
        <>
          <p className="kv-hint">{t('webLogin.formPrivacy', { agent })}</p>
          <Button type="submit" variant="primary" size="wide" busy={submitting}>
            {t(submitting ? 'webLogin.submitting' : 'webLogin.submit')}
          </Button>
        </>
      )}
    </form>
  )
}

function Field({ field, live, controls, sendsCode }: PartProps & { field: WebLoginField; sendsCode: boolean }) {
  const t = useTranslate()
  const { id, kind, image } = field
  const { label, ...look } = FIELD_LOOKS[kind]
  return (
    <div className="kv-login-field">
      <FormField label={field.label || t(label)}>
        <Input
          {...look}
          autoCapitalize="none"
          autoCorrect="off"
          spellCheck={false}
          maxLength={WEB_LOGIN_MAX_FIELD_CHARS}
          disabled={live.submitting}
          value={live.values[id] ?? ''}
          onChange={({ target: { value } }) =>
            controls.change(({ values }) => ({ values: { ...values, [id]: value } }))
          }
        />
      </FormField>
      {kind === 'captcha' && (
        <>
          <img src={image} alt={t('webLogin.captchaAlt')} />
          <Button
            variant="ghost"
            disabled={live.submitting}
            onClick={() => controls.send({ t: 'refresh', step: live.form.step, field: id })}
          >
            {t('webLogin.captchaRefresh')}
          </Button>
        </>
      )}
      {sendsCode && <SendCode live={live} controls={controls} />}
    </div>
  )
}

function SendCode({ live: { form, values, submitting, sendingCode, resendAt }, controls }: PartProps) {
  const t = useTranslate()
  const seconds = useSecondsLeft(resendAt) ?? 0
  const { step, fields, codeNote } = form

  function send() {
    controls.send({ t: 'send_code', step, values: accountValues(fields, values) })
    controls.change(() => ({ sendingCode: true }))
  }

  return (
    <>
      <Button busy={sendingCode} disabled={submitting || seconds > 0} onClick={send}>
        {seconds > 0 ? t('webLogin.codeWait', { n: seconds }) : form.sendCode}
      </Button>
      {codeNote?.error && <FieldError>{codeNote.error}</FieldError>}
      {codeNote?.error === null && (
        <p role="status" className="kv-hint">
          {t('webLogin.codeSent')}
        </p>
      )}
    </>
  )
}
