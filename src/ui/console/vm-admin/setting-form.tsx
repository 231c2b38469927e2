import { type FormEvent, useState } from 'react'
import type { VmAdminEntry, VmAdminSettings } from '@/core/api/computers/vm-admin'
import { newClientRequestId } from '@/core/request-key'
import { DEFAULT_VM_ADMIN_NAME, VM_ADMIN_NAME_PATTERN, VM_ADMIN_PASSWORD_BYTES } from '@/core/rules/computers/vm-admin'
import { Button } from '../../button'
import { FormField } from '../../forms/form-field'
import { Input } from '../../forms/input'
import { Select } from '../../forms/select'

const MODES = [
  { value: 'generated', label: '自动生成（推荐）' },
  { value: 'typed', label: '自己设置密码' },
]

interface SettingFormProps {
  vm: VmAdminEntry
  busy?: boolean
  onSave(requestId: string, settings: VmAdminSettings): void
  onCancel(): void
}

export function SettingForm({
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

  function submit(event: FormEvent) {
    event.preventDefault()
    setFields({ ...fields, password: '' })
    onSave(requestId, mode === 'typed' ? { username, password } : { username })
  }

  return (
    <form className="grid gap-3" autoComplete="off" onSubmit={submit}>
      <h3 className="kv-card-title">{`${credential ? '重设' : '设置'}「${name}」的管理员`}</h3>
      {credential && <p className="kv-hint">保存后旧密码将被替换，等待宿主确认期间暂时不能查看密码。</p>}
      <FormField label="管理员账号">
        <Input
          required
          autoFocus
          autoComplete="off"
          pattern={VM_ADMIN_NAME_PATTERN}
          readOnly={credential && !canReplaceConflict}
          disabled={busy}
          value={username}
          onChange={({ target }) => change({ username: target.value })}
        />
      </FormField>
      <FormField label="密码设置">
        <Select
          value={mode}
          options={MODES}
          disabled={busy}
          onValueChange={(next) => change({ mode: next, password: '' })}
        />
      </FormField>
      {mode === 'typed' && (
        <FormField label="管理员密码">
          <Input
            required
            type="password"
            autoComplete="new-password"
            placeholder="至少 12 个字符"
            minLength={VM_ADMIN_PASSWORD_BYTES.min}
            maxLength={VM_ADMIN_PASSWORD_BYTES.max}
            disabled={busy}
            value={password}
            onChange={({ target }) => change({ password: target.value })}
          />
        </FormField>
      )}
      <div className="kv-actions">
        <Button type="submit" variant="primary" busy={busy}>
          保存并等待宿主确认
        </Button>
        <Button disabled={busy} onClick={onCancel}>
          取消
        </Button>
      </div>
    </form>
  )
}
