import { useState } from 'react'
import type { EmailSettings } from '@/core/api/employees/employee-policies'
import { extendedApi } from '@/core/api/extended'
import { failureText } from '@/core/format/failures'
import { type Translate, useTranslate } from '@/core/i18n'
import { useResource } from '@/core/resource'
import { emailErrorKey } from '@/core/rules/employees/email'
import { useParticipants } from '@/core/stores/participants'
import { Button } from '@/ui/button'
import { Input } from '@/ui/forms/input'
import { submitting } from '@/ui/forms/submitting'
import { IconMail } from '@/ui/icons'
import { Skeleton } from '@/ui/states'
import { useCopy } from '@/ui/use-copy'
import { useRequest } from '@/ui/use-request'
import { Failure, Hint, Section } from '../parts'

const COPIED_MS = 1800

const emailErrorText = (error: unknown, t: Translate) => failureText(t, error, emailErrorKey)
const suffixOf = ({ companyCode, domain }: EmailSettings) => `.${companyCode}@${domain}`

export function CompanyEmailCard({ companyId }: { companyId: string }) {
  const t = useTranslate()
  const { data } = useResource(`email-settings:${companyId}`, extendedApi.emailSettings)
  if (!data?.enabled || !data.domain) return null
  return (
    <Section icon={<IconMail />} title={t('adm.email.title')}>
      <Hint>{t('adm.email.sub', { domain: data.domain })}</Hint>
      <code className="kv-staff-code">{suffixOf(data)}</code>
      <Hint>{t('adm.email.preview', { example: `sales${suffixOf(data)}` })}</Hint>
      <Hint>{t('adm.email.readonlyNote')}</Hint>
    </Section>
  )
}

export function EmployeeEmailCard({ agentId, canManage }: { agentId: string; canManage: boolean }) {
  const t = useTranslate()
  const { data, error: unread, reload } = useResource(`agent-email:${agentId}`, () => extendedApi.agentEmail(agentId))
  const [draft, setDraft] = useState<string | null>(null)
  const { busy, error, run, setError } = useRequest((failure) => emailErrorText(failure, t))
  const { copied, copy } = useCopy(data?.email ?? '', COPIED_MS)
  const head = { icon: <IconMail />, title: t('emp.email.title') }
  const editButton = canManage && draft === null && (
    <Button size="small" variant="ghost" disabled={!data} onClick={() => edit(data?.prefix ?? '')}>
      {t('emp.email.edit')}
    </Button>
  )
  if (!data && !unread)
    return (
      <Section {...head} extra={editButton}>
        <Skeleton rows={1} height={32} />
      </Section>
    )
  if (!data?.enabled || !data.domain) return null

  function edit(prefix: string | null) {
    setDraft(prefix)
    setError(null)
  }

  const save = () =>
    run(async () => {
      await extendedApi.setAgentEmailPrefix(agentId, (draft ?? '').trim().toLowerCase())
      await reload()
      setDraft(null)
      void useParticipants.getState().refresh()
    })

  return (
    <Section {...head} extra={editButton}>
      {draft === null ? (
        <div className="flex items-center gap-2">
          <code className="kv-staff-code flex-1">{data.email ?? '—'}</code>
          {data.email && (
            <Button size="small" onClick={copy}>
              {t(copied ? 'emp.email.copied' : 'emp.email.copy')}
            </Button>
          )}
        </div>
      ) : (
        <form className="kv-staff-stack" onSubmit={submitting(save)}>
          <Input
            autoFocus
            aria-label={t('emp.email.title')}
            placeholder={t('emp.email.placeholder')}
            invalid={Boolean(error)}
            value={draft}
            onChange={(event) => edit(event.target.value)}
          />
          <code className="kv-staff-code">
            {draft.trim().toLowerCase()}
            {suffixOf(data)}
          </code>
          <Hint>{t('emp.email.note')}</Hint>
          <Failure error={error} />
          <div className="kv-actions justify-end">
            <Button size="small" disabled={busy} onClick={() => edit(null)}>
              {t('emp.email.cancel')}
            </Button>
            <Button size="small" type="submit" variant="primary" busy={busy} disabled={!draft.trim()}>
              {t('emp.email.save')}
            </Button>
          </div>
        </form>
      )}
    </Section>
  )
}
