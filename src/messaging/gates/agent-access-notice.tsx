import { useState } from 'react'
import type { AgentAccessView } from '@/core/api/employees/agent-access'
import { extendedApi } from '@/core/api/extended'
import { formatRelativeTimeAhead } from '@/core/format/relative-time'
import { useLocaleCode, useTranslate } from '@/core/i18n'
import { Button } from '@/ui/button'
import { FieldError } from '@/ui/forms/form-field'
import { TextArea } from '@/ui/forms/input'
import { submitting } from '@/ui/forms/submitting'
import { IconLock } from '@/ui/icons'
import { useFocusAfter } from '@/ui/layers/focus'
import { useRequest } from '@/ui/use-request'
import './gates.css'

const REASON_MAX_LENGTH = 500

export function AgentAccessNotice({ access, onChanged }: { access: AgentAccessView; onChanged(): void }) {
  const t = useTranslate()
  const locale = useLocaleCode()
  const { agent, pending, canRequest } = access
  const when = formatRelativeTimeAhead(pending?.expiresAt, Date.now(), t, locale)

  return (
    <div className="kovra-shell kv-gate items-start">
      <IconLock />
      <div className="grid gap-2">
        <div role="status">
          <p>{t('aa.blocked', { name: agent.name || agent.id, dept: agent.department?.name ?? '' })}</p>
          {pending && <p className="kv-text-amber">{t('aa.pending', { when })}</p>}
          {!pending && !canRequest && <p>{t('aa.askAdmin')}</p>}
        </div>
        {!pending && canRequest && <AccessRequest agentId={agent.id} onSent={onChanged} />}
      </div>
    </div>
  )
}

function AccessRequest({ agentId, onSent }: { agentId: string; onSent(): void }) {
  const t = useTranslate()
  const { busy, error, run } = useRequest()
  const [open, setOpen] = useState(false)
  const opener = useFocusAfter(open)
  const [reason, setReason] = useState('')

  const send = () =>
    run(async () => {
      await extendedApi.requestAgentUse(agentId, reason.trim())
      setOpen(false)
      setReason('')
      onSent()
    })

  if (!open) {
    return (
      <Button ref={opener} variant="primary" size="small" className="justify-self-start" onClick={() => setOpen(true)}>
        {t('aa.request')}
      </Button>
    )
  }
  return (
    <form className="grid gap-2" onSubmit={submitting(send)}>
      <TextArea
        autoFocus
        rows={2}
        value={reason}
        maxLength={REASON_MAX_LENGTH}
        aria-label={t('aa.reasonPlaceholder')}
        placeholder={t('aa.reasonPlaceholder')}
        onChange={(event) => setReason(event.target.value)}
      />
      <div className="kv-actions">
        <Button type="submit" variant="primary" size="small" busy={busy}>
          {t('aa.submit')}
        </Button>
        <Button variant="ghost" size="small" disabled={busy} onClick={() => setOpen(false)}>
          {t('aa.cancel')}
        </Button>
      </div>
      {error && <FieldError>{error}</FieldError>}
    </form>
  )
}
