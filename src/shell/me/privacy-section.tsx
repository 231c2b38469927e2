// Where the platform sets companies up, an account isn't deleted at once: its owner asks, and operators see to it.
import { useState } from 'react'
import { type AccountDeletion, accountDeletionApi } from '@/core/api/account/account'
import { getLocale, useTranslate } from '@/core/i18n'
import { useResource } from '@/core/resource'
import { lookUp } from '@/core/rules/values'
import { useSession } from '@/core/session/session'
import { errorCode } from '@/core/transport/api-error'
import { Button, LinkButton } from '@/ui/button'
import { FieldError, FormField } from '@/ui/forms/form-field'
import { Input } from '@/ui/forms/input'
import { submitting } from '@/ui/forms/submitting'
import { Checkbox } from '@/ui/forms/toggle'
import { InfoNote } from '@/ui/info-note'
import { useRequest } from '@/ui/use-request'
import { CODE_LENGTH, digitsOf } from '../entry/one-time-code'
import { CollapsibleSection } from './collapsible-section'

const REFUSAL_KEYS = { verification_invalid: 'privacy.invalidCode', login_rate_limited: 'privacy.rateLimited' } as const

export function PrivacySection() {
  const t = useTranslate()
  // Held out here, so that closing the section loses nothing that was typed or filed.
  const form = useDeletionForm()
  return (
    <CollapsibleSection title={t('privacy.title')}>
      <PrivacyContent form={form} />
    </CollapsibleSection>
  )
}

type DeletionForm = ReturnType<typeof useDeletionForm>

function useDeletionForm() {
  const t = useTranslate()
  const [fields, setFields] = useState({ code: '', confirmed: false, sent: false, filed: false })
  const change = (next: Partial<typeof fields>) => setFields((held) => ({ ...held, ...next }))
  const { busy, error, run } = useRequest((failure) => t(lookUp(REFUSAL_KEYS, errorCode(failure)) ?? 'privacy.failed'))
  return {
    ...fields,
    change,
    busy,
    error,
    sendCode: () =>
      run(
        () => accountDeletionApi.sendCode(getLocale()),
        () => change({ sent: true }),
      ),
    file: () =>
      run(
        () => accountDeletionApi.request(fields.code),
        () => change({ filed: true, code: '' }),
      ),
  }
}

function PrivacyContent({ form }: { form: DeletionForm }) {
  const t = useTranslate()
  const user = useSession((session) => session.user)
  const { data, error, loading, reload } = useResource(
    user && `account-privacy:${user.id}:${form.filed}`,
    accountDeletionApi.status,
  )
  const refresh = <LinkButton onClick={reload}>{t('privacy.refresh')}</LinkButton>
  const pending = form.filed || data?.request

  return (
    <div className="kv-privacy">
      <p>{t('privacy.enterprise')}</p>
      <p>{t('privacy.scope')}</p>
      {loading && (
        <p role="status" className="kv-hint">
          {t('privacy.loading')}
        </p>
      )}
      {error && (
        <div className="kv-actions">
          <FieldError>{t('privacy.failed')}</FieldError>
          {!pending && refresh}
        </div>
      )}
      {pending && (
        <div role="status" className="kv-note">
          <b>{t('privacy.pending')}</b>
          <p>{t('privacy.processing')}</p>
          {data?.request && <p>{t('privacy.reference', { id: data.request.id })}</p>}
          {refresh}
        </div>
      )}
      {!pending && data && <RequestForm form={form} email={user?.email ?? ''} ownedCompanies={data.ownedCompanies} />}
      {form.error && <FieldError>{form.error}</FieldError>}
    </div>
  )
}

interface RequestFormProps extends Pick<AccountDeletion, 'ownedCompanies'> {
  form: DeletionForm
  email: string
}

function RequestForm({ form, email, ownedCompanies }: RequestFormProps) {
  const t = useTranslate()
  const { code, confirmed, sent, busy, change } = form
  return (
    <form onSubmit={submitting(form.file)}>
      {ownedCompanies.length > 0 && (
        <InfoNote tone="warn">
          {t('privacy.owner', { companies: ownedCompanies.map(({ name }) => name).join('、') })}
        </InfoNote>
      )}
      <p>{t('privacy.verify', { email })}</p>
      <div className="flex max-w-90 items-end gap-2">
        <FormField label={t('privacy.code')} className="flex-1">
          {/* No maxLength: it would cut a pasted "123 456" before the blank is taken out. */}
          <Input
            required
            inputMode="numeric"
            autoComplete="one-time-code"
            pattern="[0-9]{6}"
            value={code}
            onChange={(event) => change({ code: digitsOf(event.target.value).slice(0, CODE_LENGTH) })}
          />
        </FormField>
        <Button className="h-10" disabled={busy} onClick={form.sendCode}>
          {t(sent ? 'privacy.resend' : 'privacy.send')}
        </Button>
      </div>
      {sent && (
        <p role="status" className="kv-text-green">
          {t('privacy.sent')}
        </p>
      )}
      <Checkbox
        label={t('privacy.confirm')}
        checked={confirmed}
        onCheckedChange={(checked) => change({ confirmed: checked })}
      />
      <p className="kv-hint">{t('privacy.processing')}</p>
      <Button
        type="submit"
        variant="danger"
        className="justify-self-start"
        disabled={busy || !confirmed || code.length < CODE_LENGTH}
      >
        {t(busy ? 'privacy.busy' : 'privacy.submit')}
      </Button>
    </form>
  )
}
