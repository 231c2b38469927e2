import { extendedApi } from '@/core/api/extended'
import type { CompanyConnection } from '@/core/api/inbox/connections'
import { formatDate } from '@/core/format/time'
import { useLocaleCode, useTranslate } from '@/core/i18n'
import { connectorKindKey, isPlainHttpConnection } from '@/core/rules/inbox/credential-handoffs'
import { Badge } from '@/ui/badge'
import { askConfirmation } from '@/ui/layers/prompts'
import { Fact, Facts } from '@/ui/page/facts'
import { NoticeLine, useNotice, useOutdating } from '../notice'
import { ConnectorAccountsBadge, ConnectorAccountsPanel } from './accounts-panel'
import { ConnectionStatusTones, connectionFailureText, connectorTypeLabel, lastTestText } from './connectors'
import { type Connector, CredentialControls } from './credential-controls'

export function ConnectorCard(props: Omit<Connector, 'notice'>) {
  const t = useTranslate()
  const { connection, onChanged } = props
  const { id, name, status, managed, credentialMode } = connection
  const notice = useNotice((failure) => connectionFailureText(failure, t))
  const connector = { ...props, notice }
  const perAgent = credentialMode === 'per_agent'
  const title = managed ? t('conn.type.viridar') : name

  const { credential, accounts, lastProbeAt } = connection
  useOutdating(notice, JSON.stringify([status, credential, accounts, lastProbeAt]))

  async function revokeShared() {
    const question = { message: t('conn.revokeConfirm', { name }), confirmLabel: t('conn.revoke'), destructive: true }
    if (!(await askConfirmation(question))) return
    await notice.run(() => extendedApi.revokeConnectionCredential(id).then(onChanged), t('conn.revoked'))
  }

  return (
    <section className="kv-connector" aria-label={title}>
      <div className="kv-admin-stack">
        <header className="kv-actions">
          <h3 className="kv-card-title">{title}</h3>
          {!managed && <Badge tone="gray">{connectorTypeLabel(connection, t)}</Badge>}
          {perAgent && status !== 'disabled' ? (
            <ConnectorAccountsBadge connection={connection} />
          ) : (
            <Badge tone={ConnectionStatusTones[status]} dot>
              {managed && status === 'ready' ? t('conn.managedReady') : t(`conn.status.${status}`)}
            </Badge>
          )}
        </header>
        <Details connection={connection} />
      </div>
      <div className="kv-admin-stack">
        {perAgent && <ConnectorAccountsPanel connector={connector} onRevokeShared={revokeShared} />}
        {!perAgent && !managed && (
          <CredentialControls
            connector={connector}
            hasCredential={Boolean(connection.credential)}
            savedText={t('conn.saved')}
            onRevoke={connection.credential ? revokeShared : undefined}
          />
        )}
        <NoticeLine notice={notice} />
      </div>
    </section>
  )
}

function Details({ connection }: { connection: CompanyConnection }) {
  const t = useTranslate()
  const locale = useLocaleCode()
  const { managed, config, execution, credential, bindings } = connection
  const perAgent = connection.credentialMode === 'per_agent'
  const lastTest = !managed && !perAgent && lastTestText(connection, t, locale, connection.lastProbeResult?.login)
  const users = bindings.map(({ agentId, agentName }) => (agentId ? (agentName ?? agentId) : t('conn.companyWide')))

  function credentialText() {
    if (managed) return t('conn.managed')
    if (perAgent) return t('conn.perAgent')
    if (!credential) return t('conn.credentialNone')
    const date = formatDate(credential.setAt, locale)
    return t('conn.credentialSet', { kind: t(connectorKindKey(credential.kind)), date })
  }

  return (
    <Facts>
      {!managed && (
        <Fact label={t('conn.address')}>
          {config.host ?? config.baseUrl ?? '—'}{' '}
          {isPlainHttpConnection(connection) && <Badge tone="amber">{t('conn.plainHttp')}</Badge>}
        </Fact>
      )}
      {!managed && execution === 'computer' && (
        <Fact label={t('conn.execution')}>
          {t('conn.execution.computer')}
          <p className="kv-hint">{t('conn.executionComputerHint')}</p>
        </Fact>
      )}
      <Fact label={t('conn.credential')}>{credentialText()}</Fact>
      {lastTest && <Fact label={t('conn.probe.last')}>{lastTest}</Fact>}
      <Fact label={t('conn.bindings')}>{users.join('、') || t('conn.bindingsNone')}</Fact>
    </Facts>
  )
}
