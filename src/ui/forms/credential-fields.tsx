// What every form for a credential shares. The secret stays in the form's state only until `take` hands it on.
import { useState } from 'react'
import type { Credential, CredentialKind } from '@/core/api/inbox/connections'
import { useTranslate } from '@/core/i18n'
import { connectorKindKey } from '@/core/rules/inbox/credential-handoffs'
import { FormField } from './form-field'
import { Input, TextArea } from './input'
import { Select } from './select'

/** `fallback` is the kind for a system that names none. */
export function useCredentialDraft(kinds: readonly CredentialKind[], fallback: CredentialKind) {
  const [fields, setFields] = useState({ kind: kinds[0] ?? fallback, username: '', value: '' })
  const { kind, username, value } = fields
  const change = (patch: Partial<typeof fields>) => setFields((held) => ({ ...held, ...patch }))
  return {
    ...fields,
    kinds,
    change,
    isComplete: value !== '' && (kind !== 'password' || username.trim() !== ''),
    /** The request's body. The secret's field is empty from then on. */
    take(): Credential {
      change({ value: '' })
      return kind === 'password' ? { kind, username: username.trim(), password: value } : { kind, value }
    },
  }
}

interface CredentialFieldsProps {
  draft: ReturnType<typeof useCredentialDraft>
  disabled?: boolean
  /** Lets the browser offer the person's own saved account. */
  autofill?: boolean
  autoFocus?: boolean
}

export function CredentialFields({ draft, disabled, autofill, autoFocus }: CredentialFieldsProps) {
  const t = useTranslate()
  const { kind, kinds, change } = draft
  const isPassword = kind === 'password'
  const common = { required: true, disabled, spellCheck: false, autoCapitalize: 'none' }
  const secret = {
    ...common,
    autoFocus: autoFocus && !isPassword,
    value: draft.value,
    onChange: ({ target }: { target: { value: string } }) => change({ value: target.value }),
  }
  const ownSecret = isPassword ? 'current-password' : 'off'

  return (
    <>
      {kinds.length > 1 && (
        <FormField label={t('conn.kind')}>
          <Select
            value={kind}
            options={kinds.map((value) => ({ value, label: t(connectorKindKey(value)) }))}
            disabled={disabled}
            // A masked password must not reappear in a private key's open field.
            onValueChange={(next) => next !== kind && change({ kind: next, value: '' })}
          />
        </FormField>
      )}
      {isPassword && (
        <FormField label={t('conn.username')}>
          <Input
            {...common}
            autoFocus={autoFocus}
            maxLength={200}
            autoComplete={autofill ? 'username' : 'off'}
            value={draft.username}
            onChange={({ target }) => change({ username: target.value })}
          />
        </FormField>
      )}
      <FormField label={t(isPassword ? 'conn.password' : 'conn.value')}>
        {kind === 'private_key' ? (
          <TextArea {...secret} rows={5} autoComplete="off" style={{ fontFamily: 'var(--kv-mono)' }} />
        ) : (
          <Input {...secret} type="password" autoComplete={autofill ? ownSecret : 'new-password'} />
        )}
      </FormField>
    </>
  )
}
