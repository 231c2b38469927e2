import type { ReactNode } from 'react'
import { translateOr } from '@/core/i18n'
import { emailErrorKey } from '@/core/rules/employees/email'
import { errorCode } from '@/core/transport/api-error'
import { Button } from '@/ui/button'
import { consoleText } from '@/ui/console/console-text'
import { Input } from '@/ui/forms/input'
import { PlatformAdminApi } from '../../api'
import { describeError } from '../../shared/error-catalogue'
import { ConsoleForm } from '../../shared/form'
import { useAction, useAnswer } from '../../shared/hooks'
import { LoadState, Outcome, SectionCard } from '../../shared/widgets'
import type { EmployeeOfCompany } from '../parts'
import { useDraft } from '../use-draft'

const consoleEmailErrorText = (failure: unknown) =>
  translateOr(consoleText, emailErrorKey(errorCode(failure)), describeError(failure))

interface AddressFormProps {
  label: string
  placeholder: string
  stored: string
  /** What follows the typed part in an address. */
  tail: string
  isNew(typed: string): boolean
  /** Answers with the notice. */
  save(typed: string): Promise<string>
  note(typed: string): ReactNode
}

function AddressForm({ label, placeholder, stored, tail, isNew, save, note }: AddressFormProps) {
  const action = useAction(consoleEmailErrorText)
  const { fields, edit } = useDraft({ text: stored })
  const typed = fields.text.trim().toLowerCase()

  const submit = () =>
    action.run('save', async () => {
      action.setNotice(await save(typed))
      edit({ text: typed })
    })

  return (
    <ConsoleForm label={label} busy={!!action.busy} onSubmit={submit}>
      <Outcome of={action} />
      <div className="kv-actions kv-address-row">
        <Input
          aria-label={label}
          placeholder={placeholder}
          autoCapitalize="none"
          spellCheck={false}
          value={fields.text}
          onChange={({ target }) => edit({ text: target.value })}
        />
        <span className="kv-secondary">{tail}</span>
        <Button type="submit" disabled={!typed || !isNew(typed)}>
          {action.busy ? '保存中…' : consoleText('adm.email.save')}
        </Button>
      </div>
      <p className="kv-hint">{note(typed)}</p>
    </ConsoleForm>
  )
}

export function CompanyEmailPanel({ companyId }: { companyId: string }) {
  const loaded = useAnswer(PlatformAdminApi.companyEmailSettings, companyId)
  const { enabled, domain = '', companyCode = '' } = loaded.data ?? {}
  if (enabled === false) return null
  return (
    <SectionCard title={consoleText('adm.email.title')}>
      <LoadState of={loaded} loading="正在加载…" />
      {enabled && (
        <>
          <p className="kv-hint">
            {consoleText('adm.email.sub', { domain })} {consoleText('adm.email.note')}
          </p>
          <AddressForm
            label={consoleText('adm.email.label')}
            placeholder={consoleText('adm.email.placeholder')}
            stored={companyCode}
            tail={`@${domain}`}
            isNew={(typed) => typed !== companyCode}
            save={async (typed) => {
              await PlatformAdminApi.setCompanyEmailCode(companyId, typed)
              loaded.reload()
              return consoleText('adm.email.saved')
            }}
            note={(typed) => consoleText('adm.email.preview', { example: `sales.${typed || companyCode}@${domain}` })}
          />
        </>
      )}
    </SectionCard>
  )
}

export function EmployeeEmailPanel({ companyId, agentId }: EmployeeOfCompany) {
  const loaded = useAnswer(PlatformAdminApi.employeeEmail, companyId, agentId)
  const { enabled, domain, companyCode, prefix = '', email } = loaded.data ?? {}
  const tail = `.${companyCode}@${domain}`
  return (
    <>
      <LoadState of={loaded} />
      {enabled && domain && (
        <>
          <h3 className="kv-row-title">{consoleText('emp.email.title')}</h3>
          <p>当前：{email ? <code>{email}</code> : '—'}</p>
          <AddressForm
            label={consoleText('emp.email.title')}
            placeholder={consoleText('emp.email.placeholder')}
            stored={prefix}
            tail={tail}
            isNew={(typed) => typed + tail !== email}
            save={async (typed) => {
              const saved = await PlatformAdminApi.setEmployeeEmailPrefix(companyId, agentId, typed)
              loaded.reload()
              return `已更新为 ${saved.email}`
            }}
            note={() => consoleText('emp.email.note')}
          />
        </>
      )}
    </>
  )
}
