import { useState } from 'react'
import { extendedApi } from '@/core/api/extended'
import type { CompanyConnection, Credential } from '@/core/api/inbox/connections'
import { useTranslate } from '@/core/i18n'
import { hasStandaloneTest, isPlainHttpConnection } from '@/core/rules/inbox/credential-handoffs'
import { Button } from '@/ui/button'
import { CredentialFields, useCredentialDraft } from '@/ui/forms/credential-fields'
import { submitting } from '@/ui/forms/submitting'
import { InfoNote } from '@/ui/info-note'
import { useFocusAfter } from '@/ui/layers/focus'
import type { Notice } from '../notice'
import { accountOf } from './connectors'
import { CredentialHandoffList, type Handoffs } from './credential-handoff-list'

/** A connection with what all its controls share: one request at a time, and one line for its outcome. */
export interface Connector {
  connection: CompanyConnection
  handoffs: Handoffs | null
  notice: Notice
  /** Awaited inside each request, so that its outcome comes with the new list. */
  onChanged(): Promise<unknown>
}

interface CredentialControlsProps {
  connector: Connector
  /** The employee whose own account this is; none for the shared credential. */
  agentId?: string
  hasCredential: boolean
  savedText: string
  onRevoke?(): void
}

export function CredentialControls({
  connector,
  agentId,
  hasCredential,
  savedText,
  onRevoke,
}: CredentialControlsProps) {
  const t = useTranslate()
  const { connection, handoffs, notice, onChanged } = connector
  const { id } = connection
  const [entering, setEntering] = useState(false)
  const enterButton = useFocusAfter(entering)
  const isOff = connection.status === 'disabled'

  function enter() {
    notice.clear()
    setEntering(true)
  }

  async function save(credential: Credential) {
    const send = () =>
      agentId
        ? extendedApi.setAccountCredential(id, agentId, credential)
        : extendedApi.setConnectionCredential(id, credential)
    if (await notice.run(() => send().finally(onChanged), savedText)) setEntering(false)
  }

  async function probe() {
    const answer = agentId
      ? await extendedApi.probeAccount(id, agentId).finally(onChanged)
      : await extendedApi.probeConnection(id)
    if (!agentId) await onChanged()
    const tested = agentId ? accountOf(answer.connection, agentId) : answer.connection
    if (!tested?.lastProbeResult?.ok) throw new Error(t('conn.probe.failed'))
  }

  if (entering) {
    return (
      <CredentialForm connection={connection} busy={notice.busy} onSubmit={save} onCancel={() => setEntering(false)} />
    )
  }
  return (
    <div className="kv-actions kv-credential-controls">
      <Button ref={enterButton} size="small" disabled={notice.busy || isOff} onClick={enter}>
        {t(hasCredential ? 'conn.replace' : 'conn.enter')}
      </Button>
      {hasCredential && hasStandaloneTest(connection) && (
        <Button size="small" disabled={notice.busy || isOff} onClick={() => notice.run(probe, t('conn.probe.ok'))}>
          {t('conn.probe')}
        </Button>
      )}
      {onRevoke && (
        <Button size="small" variant="ghost-danger" disabled={notice.busy} onClick={onRevoke}>
          {t('conn.revoke')}
        </Button>
      )}
      {handoffs && !isOff && (
        <CredentialHandoffList
          connectionId={id}
          agentId={agentId ?? null}
          hasCredential={hasCredential}
          handoffs={handoffs}
        />
      )}
    </div>
  )
}

interface CredentialFormProps {
  connection: CompanyConnection
  busy: boolean
  onSubmit(credential: Credential): void
  onCancel(): void
}

function CredentialForm({ connection, busy, onSubmit, onCancel }: CredentialFormProps) {
  const t = useTranslate()
  const draft = useCredentialDraft(connection.credentialKinds, 'api_key')

  return (
    <form className="kv-admin-stack" autoComplete="off" onSubmit={submitting(() => onSubmit(draft.take()))}>
      <CredentialFields draft={draft} autoFocus />
      <p className="kv-hint">{t('conn.valueHint')}</p>
      {isPlainHttpConnection(connection) && <InfoNote tone="warn">{t('conn.plainHttpHint')}</InfoNote>}
      <div className="kv-actions">
        <Button type="submit" variant="primary" busy={busy} disabled={!busy && !draft.isComplete}>
          {t('conn.save')}
        </Button>
        <Button disabled={busy} onClick={onCancel}>
          {t('conn.cancel')}
        </Button>
      </div>
    </form>
  )
}
