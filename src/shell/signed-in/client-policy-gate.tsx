import './client-policy.css'
import { type ReactNode, useLayoutEffect, useState } from 'react'
import type { ClientPolicy } from '@/core/api/account/account'
import { extendedApi } from '@/core/api/extended'
import { IS_DESKTOP_SHELL } from '@/core/device/surface'
import { onceSafe, wouldLose } from '@/core/device/unsaved'
import { OPEN_UPDATER_EVENT } from '@/core/device/window-events'
import { useTranslate } from '@/core/i18n'
import { useResource } from '@/core/resource'
import { safeHref } from '@/core/text/safe-href'
import { EntryCard, EntryPage, PrimaryActionButton } from '@/ui/entry-page'

/** A client that is too old sees only the way to update. Without an answer, everything is let through. */
export function ClientPolicyGate({ mobile = false, children }: { mobile?: boolean; children: ReactNode }) {
  const t = useTranslate()
  const policy = useResource('client-policy', extendedApi.clientPolicy, { refreshOnHello: false }).data
  const isRefused = policy?.compatibility.status === 'unsupported'
  const [isBarred, setBarred] = useState(false)
  // The answer may be late, and find a person in mid-work.
  useLayoutEffect(() => (isRefused ? onceSafe(wouldLose, () => setBarred(true)) : undefined), [isRefused])
  const download = safeHref(policy?.downloadUrl) || undefined
  if (policy && isBarred) return <UpdateRequiredPage policy={policy} download={download} />

  // The desktop app has its own updater. The frame is always there, or a late answer would rebuild the shell.
  return (
    <div className="kv-policy" data-phone={mobile || undefined}>
      {policy?.compatibility.status === 'update_available' && !IS_DESKTOP_SHELL && (
        <p className="kv-policy-notice" role="status">
          {t('client.updateAvailable', { version: policy.compatibility.latest ?? '' })}
          {download && <a href={download}>{t('client.downloadUpdate')}</a>}
        </p>
      )}
      <div>{children}</div>
    </div>
  )
}

function UpdateRequiredPage({ policy, download }: { policy: ClientPolicy; download?: string }) {
  const t = useTranslate()
  const unknown = t('common.unknown')
  const versions = { current: policy.client.version ?? unknown, minimum: policy.compatibility.minimum ?? unknown }
  return (
    <EntryPage>
      <EntryCard title={t('client.updateRequired')}>
        <p>{t('client.updateRequiredBody', versions)}</p>
        {download && (
          <a className="kv-btn kv-btn-primary kv-btn-wide" href={download}>
            {t('client.downloadUpdate')}
          </a>
        )}
        {!download && IS_DESKTOP_SHELL && (
          <PrimaryActionButton onClick={() => window.dispatchEvent(new Event(OPEN_UPDATER_EVENT))}>
            {t('client.checkUpdate')}
          </PrimaryActionButton>
        )}
        {!download && !IS_DESKTOP_SHELL && <p className="kv-hint">{t('client.contactAdmin')}</p>}
      </EntryCard>
    </EntryPage>
  )
}
