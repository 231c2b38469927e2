// On Windows the app makes the employee's account itself. A password goes to the app and leaves the form once taken.
import { type ReactNode, useState } from 'react'
import { useTranslate } from '@/core/i18n'
import { Button } from '@/ui/button'
import { FormField } from '@/ui/forms/form-field'
import { Input } from '@/ui/forms/input'
import { submitting } from '@/ui/forms/submitting'
import { Callout } from '../parts'

const MIN_PASSWORD_CHARS = 8
const NO_PASSWORDS = { password: '', again: '' }

interface AccountFormProps {
  busy: boolean
  advice: boolean
}

interface FrameProps extends AccountFormProps {
  body: string
  action: string
  complete: boolean
  onSubmit(): void
  children: ReactNode
}

function Frame({ busy, advice, body, action, complete, onSubmit, children }: FrameProps) {
  return (
    <form onSubmit={submitting(onSubmit)}>
      <Callout tone={advice ? undefined : 'warn'}>
        <p>{body}</p>
        <div className="kv-setup-fields">{children}</div>
        <Button type="submit" disabled={busy || !complete}>
          {action}
        </Button>
      </Callout>
    </form>
  )
}

export function EmployeeAccountForm({
  create,
  ...frame
}: AccountFormProps & { create(account: { name: string; password: string }): Promise<boolean> }) {
  const t = useTranslate()
  const [name, setName] = useState('kovra')
  const [passwords, setPasswords] = useState(NO_PASSWORDS)
  const { password, again } = passwords
  const masked = (field: keyof typeof passwords) => (
    <Input
      type="password"
      autoComplete="new-password"
      value={passwords[field]}
      onChange={({ target }) => setPasswords({ ...passwords, [field]: target.value })}
    />
  )
  return (
    <Frame
      {...frame}
      body={t('computer.dedicated.accountBody')}
      action={t('computer.dedicated.accountCreate')}
      complete={name.trim() !== '' && password.length >= MIN_PASSWORD_CHARS && password === again}
      onSubmit={async () => (await create({ name: name.trim(), password })) && setPasswords(NO_PASSWORDS)}
    >
      <FormField label={t('computer.dedicated.accountName')}>
        <Input value={name} autoComplete="off" spellCheck={false} onChange={({ target }) => setName(target.value)} />
      </FormField>
      <FormField label={t('computer.dedicated.accountPassword')}>{masked('password')}</FormField>
      <FormField
        label={t('computer.dedicated.accountAgain')}
        error={again && again !== password ? t('computer.dedicated.accountMismatch') : null}
      >
        {masked('again')}
      </FormField>
    </Frame>
  )
}

export function AutoLogonForm({
  enable,
  ...frame
}: AccountFormProps & { enable(account: { password: string }): Promise<boolean> }) {
  const t = useTranslate()
  const [password, setPassword] = useState('')
  return (
    <Frame
      {...frame}
      body={t('computer.dedicated.autoLogonBody')}
      action={t('computer.dedicated.autoLogonEnable')}
      complete={password !== ''}
      onSubmit={async () => (await enable({ password })) && setPassword('')}
    >
      <FormField label={t('computer.dedicated.autoLogonPassword')}>
        <Input
          type="password"
          autoComplete="current-password"
          value={password}
          onChange={({ target }) => setPassword(target.value)}
        />
      </FormField>
    </Frame>
  )
}
