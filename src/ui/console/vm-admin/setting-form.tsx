import { useState } from 'react'
import type { VmAdminEntry, VmAdminSettings } from '@/core/api/computers/vm-admin'
import type { Translate } from '@/core/i18n'
import { newClientRequestId } from '@/core/request-key'
import { DEFAULT_VM_ADMIN_NAME, VM_ADMIN_NAME_PATTERN, VM_ADMIN_PASSWORD_BYTES } from '@/core/rules/computers/vm-admin'
import { Button } from '../../button'
import { FormField } from '../../forms/form-field'
import { Select } from '../../forms/select'
import { submitting } from '../../forms/submitting'
import { TextField } from '../fields'

interface SettingFormProps {
  t: Translate
  vm: VmAdminEntry
  busy?: boolean
  onSave(requestId: string, settings: VmAdminSettings): void
  onCancel(): void
}

export function SettingForm({
  t,
  vm: { name, credential, canReplaceConflict },
  busy,
  onSave,
  onCancel,
}: SettingFormProps) {
  const [fields, setFields] = useState(() => ({
    username: credential?.username ?? DEFAULT_VM_ADMIN_NAME,
    mode: 'generated',
    password: '',
    requestId: newClientRequestId(),
  }))
  const { username, mode, password, requestId } = fields
  // An unchanged form that is sent again is the same request.
  const change = (patch: Partial<typeof fields>) => setFields({ ...fields, ...patch, requestId: newClientRequestId() })

  function submit() {
    setFields({ ...fields, password: '' })
    onSave(requestId, mode === 'typed' ? { username, password } : { username })
  }

  return (
    <form className="grid gap-3" autoComplete="off" onSubmit={submitting(submit)}>
      <h3 className="kv-card-title">{t(credential ? 'rt.vmAdmin.resetTitle' : 'rt.vmAdmin.setTitle', { name })}</h3>
      {credential && <p className="kv-hint">{t('rt.vmAdmin.replaceHint')}</p>}
      <TextField
        label={t('rt.vmAdmin.account')}
        required
        autoFocus
        autoComplete="off"
        pattern={VM_ADMIN_NAME_PATTERN}
        readOnly={credential && !canReplaceConflict}
        disabled={busy}
        value={username}
        onChange={(username) => change({ username })}
      />
      <FormField label={t('rt.vmAdmin.mode')}>
        <Select
          value={mode}
          options={(['generated', 'typed'] as const).map((value) => ({ value, label: t(`rt.vmAdmin.mode.${value}`) }))}
          disabled={busy}
          onValueChange={(next) => next !== mode && change({ mode: next, password: '' })}
        />
      </FormField>
      {mode === 'typed' && (
        <TextField
          label={t('rt.vmAdmin.password')}
          required
          type="password"
          autoComplete="new-password"
          placeholder={t('rt.vmAdmin.passwordPlaceholder')}
          minLength={VM_ADMIN_PASSWORD_BYTES.min}
          maxLength={VM_ADMIN_PASSWORD_BYTES.max}
          disabled={busy}
          value={password}
          onChange={(password) => change({ password })}
        />
      )}
      <div className="kv-actions">
        <Button type="submit" variant="primary" busy={busy}>
          {t('rt.vmAdmin.save')}
        </Button>
        <Button disabled={busy} onClick={onCancel}>
          {t('rt.vmAdmin.cancel')}
        </Button>
      </div>
    </form>
  )
}
