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

const HEADS = [
  'users.colUser',
  'users.colTier',
  'users.colAdmin',
  'users.colCompanies',
  'users.colJoined',
  'users.colLastLogin',
] as const

export function UserTable({ accounts, onChanged }: { accounts: PlatformUserAccount[]; onChanged(): void }) {
  const base = useBaseTranslate()
  const [openId, setOpenId] = useState<string | null>(null)
  return (
    <div className="kv-table-frame">
      <table className="kv-table" aria-label={base('users.title')}>
        <thead>
          <tr>
            {HEADS.map((key) => (
              <th key={key} scope="col">
                {base(key)}
              </th>
            ))}
          </tr>
        </thead>
        <tbody>
          {accounts.map((account) => (
            <UserRow
              key={account.id}
              account={account}
              expanded={account.id === openId}
              onToggle={() => setOpenId(account.id === openId ? null : account.id)}
              onChanged={onChanged}
            />
          ))}
        </tbody>
      </table>
    </div>
  )
}

function UserRow({
  account,
  expanded,
  onToggle,
  onChanged,
}: {
  account: PlatformUserAccount
  expanded: boolean
  onToggle(): void
  onChanged(): void
}) {
  const [t, base] = [useTranslate(), useBaseTranslate()]
  const { id, name, email, avatarUrl, tier, isAdmin, suspended } = account
  const isMe = useUserId() === id
  const { busy, error, run } = useAction((failure) => base('users.tierUpdateFailed', { error: errorMessage(failure) }))
  return (
    <>
      <tr>
        <td>
          <button
            type="button"
            className="flex items-center gap-3"
            aria-expanded={expanded}
            aria-label={t('opsAccess.details', { name, email })}
            onClick={onToggle}
          >
            <AvatarFace
              size={28}
              p={{ id, name, avatarUrl, kind: 'human', initial: '', avatarBg: 'var(--kv-solid)' }}
            />
            <span>
              <b>{name}</b>
              {isMe && (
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
        </td>
        <td>
          <Select
            inputSize="sm"
            className="w-24"
            ariaLabel={`${base('users.colTier')} · ${name}`}
            disabled={!!busy}
            value={tier}
            options={tierOptions(base)}
            onValueChange={(chosen) =>
              chosen !== tier && run('tier', () => OpsAdminApi.patchUser(id, { tier: chosen }).then(onChanged))
            }
          />
        </td>
        <td>
          {isAdmin ? (
            <Badge tone="purple">{t('opsAccess.platformAdmin')}</Badge>
          ) : (
            <span className="kv-none">{t('opsAccess.standard')}</span>
          )}
        </td>
        <td>{account.companyCount}</td>
        <td>{shortDate(account.createdAt)}</td>
        <td>{shortDate(account.lastLoginAt)}</td>
      </tr>
      {(expanded || error) && (
        <tr>
          <td colSpan={HEADS.length} className="kv-user-details">
            <ErrorBanner error={error} />
            {expanded && <UserDetails account={account} isMe={isMe} onChanged={onChanged} />}
          </td>
        </tr>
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
