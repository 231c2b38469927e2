import { useState } from 'react'
import type { PlatformUserAccount, Tier } from '@/core/api/platform/accounts'
import { errorMessage } from '@/core/errors'
import { dateFormatter } from '@/core/format/time'
import { type BaseTranslate, getLocale, useBaseTranslate, useTranslate } from '@/core/i18n'
import { useResource } from '@/core/resource'
import { useUserId } from '@/core/session/session'
import { AvatarFace } from '@/ui/avatars/avatar-face'
import { Badge } from '@/ui/badge'
import { Button } from '@/ui/button'
import { confirmDialog } from '@/ui/console/confirm'
import { Select } from '@/ui/forms/select'
import { askText } from '@/ui/layers/prompts'
import { Fact, Facts } from '@/ui/page/facts'
import { OpsAdminApi } from '../api/ops'
import { useAction } from '../shared/hooks'
import { muted, RecordTable } from '../shared/records'
import { ErrorBanner, StatusLine } from '../shared/widgets'

function short(time: Intl.DateTimeFormatOptions) {
  const format = dateFormatter({ year: '2-digit', month: 'short', day: 'numeric', ...time })
  return (at: string | null | undefined) => (at ? format(at, getLocale()) : '—')
}
export const shortDate = short({})
export const shortDateTime = short({ hour: 'numeric', minute: '2-digit' })

export const tierOptions = (base: BaseTranslate): { value: Tier; label: string }[] => [
  { value: 'free', label: base('users.tierFree') },
  { value: 'pro', label: base('users.tierPro') },
  { value: 'max', label: base('users.tierMax') },
]

export function UserTable({ accounts, onChanged }: { accounts: PlatformUserAccount[]; onChanged(): void }) {
  const [t, base] = [useTranslate(), useBaseTranslate()]
  const myId = useUserId()
  const [openId, setOpenId] = useState<string | null>(null)

  function nameCell({ id, name, email, avatarUrl, suspended }: PlatformUserAccount) {
    const isOpen = id === openId
    return (
      <button
        type="button"
        className="flex items-center gap-3"
        aria-expanded={isOpen}
        aria-label={t('opsAccess.details', { name, email })}
        onClick={() => setOpenId(isOpen ? null : id)}
      >
        <AvatarFace size={28} p={{ id, name, avatarUrl, kind: 'human', initial: '', avatarBg: '' }} />
        <span>
          <b>{name}</b>
          {id === myId && (
            <Badge compact tone="blue">
              {base('users.youBadge')}
            </Badge>
          )}
          {suspended && (
            <Badge compact tone="red">
              {base('users.suspendedBadge')}
            </Badge>
          )}
          <small>{email}</small>
        </span>
      </button>
    )
  }
  const accessCell = ({ isAdmin }: PlatformUserAccount) =>
    isAdmin ? <Badge tone="purple">{t('opsAccess.platformAdmin')}</Badge> : muted(t('opsAccess.standard'))

  return (
    <RecordTable
      label={base('users.title')}
      rows={accounts}
      rowKey={(account) => account.id}
      empty=""
      below={(account) =>
        account.id === openId && <UserDetails account={account} isMe={account.id === myId} onChanged={onChanged} />
      }
      // On a phone the details have the rest.
      columns={[
        { key: 'user', head: base('users.colUser'), cell: nameCell },
        {
          key: 'tier',
          head: base('users.colTier'),
          cell: (account) => <TierSelect account={account} onChanged={onChanged} />,
        },
        { key: 'access', head: base('users.colAdmin'), cell: accessCell },
        { key: 'companies', head: base('users.colCompanies'), wideOnly: true, cell: (account) => account.companyCount },
        {
          key: 'joined',
          head: base('users.colJoined'),
          wideOnly: true,
          cell: (account) => shortDate(account.createdAt),
        },
        {
          key: 'seen',
          head: base('users.colLastLogin'),
          wideOnly: true,
          cell: (account) => shortDate(account.lastLoginAt),
        },
      ]}
    />
  )
}

function TierSelect({ account: { id, name, tier }, onChanged }: { account: PlatformUserAccount; onChanged(): void }) {
  const base = useBaseTranslate()
  const { busy, error, run } = useAction((failure) => base('users.tierUpdateFailed', { error: errorMessage(failure) }))
  const choose = (chosen: Tier) =>
    chosen !== tier && run('tier', () => OpsAdminApi.patchUser(id, { tier: chosen }).then(onChanged))
  return (
    <>
      <Select
        inputSize="sm"
        className="kv-chooser-quiet w-24"
        ariaLabel={`${base('users.colTier')} · ${name}`}
        disabled={!!busy}
        value={tier}
        options={tierOptions(base)}
        onValueChange={choose}
      />
      {error && (
        <small role="alert" className="kv-text-red">
          {error}
        </small>
      )}
    </>
  )
}

function UserDetails({ account, isMe, onChanged }: { account: PlatformUserAccount; isMe: boolean; onChanged(): void }) {
  const [t, base] = [useTranslate(), useBaseTranslate()]
  const { id, name, email, isAdmin, suspended } = account
  const { data: user, error, reload } = useResource(id, () => OpsAdminApi.getUser(id), { revision: String(suspended) })
  const access = useAction((failure) => base('users.adminToggleFailed', { error: errorMessage(failure) }))
  const suspension = useAction((failure) => base('users.suspendFailed', { error: errorMessage(failure) }))
  if (error) return <ErrorBanner error={base('users.loadFailed', { error })} onRetry={reload} />
  if (!user || user.deletedAt)
    return <StatusLine>{user ? t('opsAccounts.archivedDuringReview') : base('users.loadingDetails')}</StatusLine>

  const accessLabel = t(isAdmin ? 'opsAccess.revoke' : 'opsAccess.grant')
  async function confirmOpsAccessChange() {
    const body = t(isAdmin ? 'opsAccess.revokeScope' : 'opsAccess.grantScope', { name, email })
    if (await confirmDialog({ title: accessLabel, body, okText: accessLabel, focusCancel: true }))
      await OpsAdminApi.patchUser(id, { isAdmin: !isAdmin }).then(onChanged)
  }
  async function toggleSuspension() {
    if (suspended) return OpsAdminApi.unsuspendUser(id).then(onChanged)
    const reason = await askText({
      title: base('users.suspendAccount'),
      message: base('users.suspendPrompt', { name, email }),
    })
    if (reason !== null) await OpsAdminApi.suspendUser(id, reason.trim() || null).then(onChanged)
  }

  return (
    <div className="kv-section">
      <Facts pairs>
        <Fact label={base('users.userId')}>
          <code>{id}</code>
        </Fact>
        <Fact label={base('users.sub2apiId')}>{user.sub2apiUserId}</Fact>
        <Fact label={base('users.created')}>{shortDateTime(user.createdAt)}</Fact>
        <Fact label={base('users.colLastLogin')}>{shortDateTime(user.lastLoginAt)}</Fact>
      </Facts>
      {user.suspended && (
        <div className="kv-note kv-note-alarm">
          <b>{base('users.suspendedLabel')}</b>
          <p>
            {shortDateTime(user.suspendedAt)}
            {user.suspendedBy && (
              <>
                {' '}
                · {base('users.suspendedBy')} <code>{user.suspendedBy}</code>
              </>
            )}
          </p>
          {user.suspensionReason && <p>{user.suspensionReason}</p>}
        </div>
      )}
      <div className="kv-actions">
        <Button
          size="small"
          disabled={isMe}
          title={isMe ? base('users.cantRemoveOwnAdminTitle') : undefined}
          busy={!!access.busy}
          onClick={() => access.run('access', confirmOpsAccessChange)}
        >
          {accessLabel}
        </Button>
        <Button
          size="small"
          variant={suspended ? 'plain' : 'danger'}
          disabled={isMe}
          title={isMe ? base('users.cantSuspendSelfTitle') : undefined}
          busy={!!suspension.busy}
          onClick={() => suspension.run('suspension', toggleSuspension)}
        >
          {base(suspended ? 'users.unsuspend' : 'users.suspendAccount')}
        </Button>
      </div>
      <ErrorBanner error={access.error ?? suspension.error} />
      <div>
        <p className="kv-hint">
          {user.companies.length
            ? base('users.companiesCount', { count: user.companies.length })
            : base('users.noCompanies')}
        </p>
        {user.companies.map(({ id, name, slug, role, agentCount }) => (
          <p key={id}>
            <b>{name}</b>{' '}
            <span className="kv-hint">
              {base('users.companySlugRole', { slug, role })} · {base('users.agentCount', { count: agentCount })}
            </span>
          </p>
        ))}
      </div>
    </div>
  )
}
