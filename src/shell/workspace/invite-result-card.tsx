import type { Invitation } from '@/core/api/company/companies'
import { useBaseTranslate } from '@/core/i18n'
import { roleLabel } from '@/core/rules/company/roles'
import { Button } from '@/ui/button'
import { Input } from '@/ui/forms/input'
import { IconCheck, IconCheckCircle, IconCopy } from '@/ui/icons'
import { reveal } from '@/ui/reveal'
import { useCopy } from '@/ui/use-copy'

export function InviteResultCard({ invite, onDone }: { invite: Invitation; onDone(): void }) {
  const t = useBaseTranslate()
  const { email, role, url = '', emailDelivery: delivery } = invite
  const { copied, copy } = useCopy(url)
  const sent = delivery?.attempted && delivery.ok

  return (
    // The address is shown only this once, and a reissue is asked for far below.
    <div ref={reveal} role="status" className="kv-invite-result">
      <div className="flex items-center gap-2">
        <IconCheckCircle />
        <b className="kv-row-title grow">{t(sent ? 'invite.sentHeadline' : 'invite.readyHeadline')}</b>
        <Button variant="ghost" size="small" onClick={onDone}>
          {t('invite.dismissBtn')}
        </Button>
      </div>
      <p>
        {email
          ? t(sent ? 'invite.deliveryOk' : 'invite.deliveryLocked', { email })
          : t('invite.deliveryAnyone', { role: roleLabel(t, role).toLowerCase() })}
      </p>
      {delivery?.attempted && !delivery.ok && (
        <p className="kv-text-red">
          {t('invite.deliveryFailed', { err: delivery.error || t('invite.deliveryUnknownErr') })}
        </p>
      )}
      {delivery?.skipped === 'no_email_config' && <p className="kv-text-amber">{t('invite.noEmailConfig')}</p>}
      <div className="mt-1 flex gap-2">
        <Input readOnly aria-label={t('invite.tabLink')} value={url} onFocus={(event) => event.target.select()} />
        <Button className="h-10" icon={copied ? <IconCheck /> : <IconCopy />} onClick={copy}>
          {t(copied ? 'invite.copiedBtn' : 'invite.copyBtn')}
        </Button>
      </div>
    </div>
  )
}
