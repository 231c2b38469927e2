import { useState } from 'react'
import type { Named } from '@/core/api/common'
import { extendedApi } from '@/core/api/extended'
import { useTranslate } from '@/core/i18n'
import { Button } from '@/ui/button'
import { FieldError } from '@/ui/forms/form-field'
import { useRequest } from '@/ui/use-request'

export function OutOfScopeAgentsList({ agents }: { agents: readonly Named[] }) {
  const t = useTranslate()
  const [open, setOpen] = useState(false)
  if (agents.length === 0) return null
  return (
    <div className="kv-note">
      <div className="flex items-center justify-between gap-2">
        {t('emp.outOfScope', { n: agents.length })}
        <Button variant="ghost" size="small" aria-expanded={open} onClick={() => setOpen(!open)}>
          {t(open ? 'aa.hideList' : 'aa.showList')}
        </Button>
      </div>
      {/* Folded, it still knows what was sent. */}
      <ul className="m-0 p-0" hidden={!open}>
        {agents.map((agent) => (
          <AgentLine key={agent.id} agent={agent} />
        ))}
      </ul>
    </div>
  )
}

function AgentLine({ agent: { id, name } }: { agent: Named }) {
  const t = useTranslate()
  const [sent, setSent] = useState(false)
  const { busy, error, run } = useRequest()
  const request = () => run(() => extendedApi.requestAgentUse(id).then(() => setSent(true)))
  return (
    <li className="kv-row flex-wrap gap-y-1 px-0">
      <span className="kv-row-title kv-cut grow basis-20">{name}</span>
      {error && <FieldError>{error}</FieldError>}
      {sent ? (
        <span role="status" className="kv-text-green">
          {t('aa.sent')}
        </span>
      ) : (
        <Button size="small" busy={busy} onClick={request}>
          {t('aa.request')}
        </Button>
      )}
    </li>
  )
}
