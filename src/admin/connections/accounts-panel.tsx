import { useState } from 'react'
import { extendedApi } from '@/core/api/extended'
import type { CompanyConnection } from '@/core/api/inbox/connections'
import { formatDate } from '@/core/format/time'
import { useLocaleCode, useTranslate } from '@/core/i18n'
import { connectorKindKey } from '@/core/rules/inbox/credential-handoffs'
import { dotted } from '@/core/rules/lists'
import { Badge } from '@/ui/badge'
import { Button } from '@/ui/button'
import { askConfirmation } from '@/ui/layers/prompts'
import { accountsSummary, boundEmployees, lastTestText } from './connectors'
import { type Connector, CredentialControls } from './credential-controls'
import { NameSelect } from './name-select'

type BoundEmployee = ReturnType<typeof boundEmployees>[number]

export function ConnectorAccountsBadge({ connection }: { connection: CompanyConnection }) {
  const t = useTranslate()
  const { tone, ready, total } = accountsSummary(connection)
  return (
    <Badge tone={tone} dot>
      {t('conn.perAgentReady', { ready, total })}
    </Badge>
  )
}

/** For a connection in which each employee signs in as itself. */
export function ConnectorAccountsPanel({
  connector,
  onRevokeShared,
}: {
  connector: Connector
  onRevokeShared(): void
}) {
  const t = useTranslate()
  const { connection, notice, onChanged } = connector
  const [heirId, setHeirId] = useState('')
  const employees = boundEmployees(connection)
  const without = employees.filter(({ account }) => !account?.credential)
  const heir = without.find(({ id }) => id === heirId)

  async function handOver({ id, name }: BoundEmployee) {
    const send = () => extendedApi.handOverSharedCredential(connection.id, id)
    if (await notice.run(() => send().finally(onChanged), t('conn.handedOver', { name }))) setHeirId('')
  }

  return (
    <>
      <p className="kv-hint">{t('conn.perAgentHint')}</p>
      {employees.map((employee) => (
        <Account key={employee.id} connector={connector} employee={employee} />
      ))}
      {connection.credential && (
        <div className="kv-note">
          {t('conn.sharedLeft')}
          <div className="kv-actions">
            {without.length > 0 && (
              <>
                <NameSelect label={t('conn.handOverPick')} choices={without} chosen={heir} onChoose={setHeirId} />
                <Button size="small" disabled={notice.busy || !heir} onClick={() => heir && handOver(heir)}>
                  {t('conn.handOver')}
                </Button>
              </>
            )}
            <Button size="small" variant="ghost-danger" disabled={notice.busy} onClick={onRevokeShared}>
              {t('conn.revoke')}
            </Button>
          </div>
        </div>
      )}
    </>
  )
}

function Account({ connector, employee: { id, name, account } }: { connector: Connector; employee: BoundEmployee }) {
  const t = useTranslate()
  const locale = useLocaleCode()
  const { connection, notice, onChanged } = connector
  const credential = account?.credential
  const [tone, state] = !credential
    ? (['amber', 'conn.account.none'] as const)
    : account.status === 'error'
      ? (['red', 'conn.account.error'] as const)
      : (['green', 'conn.status.ready'] as const)
  const facts = [
    credential &&
      t('conn.account.set', { kind: t(connectorKindKey(credential.kind)), date: formatDate(credential.setAt, locale) }),
    account && lastTestText(account, t, locale),
  ]

  async function revoke() {
    const message = t('conn.account.revokeConfirm', { name, conn: connection.name })
    if (!(await askConfirmation({ message, confirmLabel: t('conn.revoke'), destructive: true }))) return
    await notice.run(
      () => extendedApi.revokeAccountCredential(connection.id, id).finally(onChanged),
      t('conn.account.revoked', { name }),
    )
  }

  return (
    <section className="kv-connector-account" aria-label={name}>
      <header className="kv-actions">
        <b className="kv-row-title">{name}</b>
        <Badge tone={tone} dot>
          {t(state)}
        </Badge>
        <span className="kv-hint">{dotted(...facts)}</span>
      </header>
      <CredentialControls
        connector={connector}
        agentId={id}
        hasCredential={Boolean(credential)}
        savedText={t('conn.account.saved', { name })}
        onRevoke={account && revoke}
      />
    </section>
  )
}
