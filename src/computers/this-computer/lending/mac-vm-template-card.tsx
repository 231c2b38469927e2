import { useState } from 'react'
import type { MacVmTemplate } from '@/core/device/computer-helper'
import { useTranslate } from '@/core/i18n'
import { Badge } from '@/ui/badge'
import { Button } from '@/ui/button'
import { Callout } from '../parts'

export function MacVmTemplateCard({ template: { state, build, error, admin } }: { template: MacVmTemplate }) {
  const t = useTranslate()
  return (
    <Callout>
      <div className="kv-actions">
        <b>{t('computer.vmHost.macTitle')}</b>
        <Badge tone={state === 'ready' ? 'green' : state === 'failed' ? 'red' : 'amber'} dot>
          {t(`computer.vmHost.mac.${state}`)}
        </Badge>
        {build && `macOS ${build}`}
      </div>
      {state === 'building' && <p>{t('computer.vmHost.macBuilding')}</p>}
      {state === 'failed' && error && <p className="kv-text-amber">{error}</p>}
      {state === 'awaiting_grant' && (
        <>
          <p>{t('computer.vmHost.macGrantIntro')}</p>
          <ol>
            {([1, 2, 3] as const).map((step) => (
              <li key={step}>{t(`computer.vmHost.macGrant${step}`)}</li>
            ))}
          </ol>
          {admin && <TemplateAdmin {...admin} />}
          <p>{t('computer.vmHost.macGrantDone')}</p>
        </>
      )}
    </Callout>
  )
}

function TemplateAdmin({ user, password }: { user: string; password: string }) {
  const t = useTranslate()
  const [shown, setShown] = useState(false)
  return (
    <div className="kv-actions" aria-live="polite">
      {t('computer.vmHost.macAdmin', { user })}
      {shown ? (
        <code className="kv-setup-value">{password}</code>
      ) : (
        <Button size="small" onClick={() => setShown(true)}>
          {t('computer.vmHost.macShowPassword')}
        </Button>
      )}
    </div>
  )
}
