import { useEffect, useState } from 'react'
import type { AccountScope, PlatformUserAccount } from '@/core/api/platform/accounts'
import { useBaseTranslate, useTranslate } from '@/core/i18n'
import { useResource } from '@/core/resource'
import { oneOf } from '@/core/rules/values'
import { SearchField } from '@/ui/forms/search-field'
import { Select } from '@/ui/forms/select'
import { PageHead, Toolbar } from '@/ui/page/page-head'
import { FilterChips } from '@/ui/segments'
import { EmptyState } from '@/ui/states'
import { AdminPager } from '@/ui/table/admin-pager'
import { DataTable } from '@/ui/table/data-table'
import { OpsAdminApi } from '../api/ops'
import { navigateConsole } from '../routing/navigation'
import { TIERS } from '../routing/route'
import { useRouteSearch } from '../shared/use-directory-route'
import { ConsoleView, LoadState, SectionCard } from '../shared/widgets'
import type { PageProps } from '../shell/page-props'
import { AccountDeletionRequests } from './deletion-requests'
import { shortDate, shortDateTime, tierOptions, UserTable } from './user-table'

const USERS_PAGE_SIZE = 50
const MAX_OFFSET = 2_147_483_600
const SCOPES: AccountScope[] = ['active', 'suspended', 'deleted']

export function UsersPage({ route, stats, platformProvisioning, onAccessChanged }: PageProps) {
  const [t, base] = [useTranslate(), useBaseTranslate()]
  const scope = oneOf(SCOPES, route.filter, 'active')
  const isArchive = scope === 'deleted'
  const { search, onSearch, settled } = useRouteSearch(route, 250)
  const offset = Math.min(((route.pageNumber ?? 1) - 1) * USERS_PAGE_SIZE, MAX_OFFSET)
  const query = { scope, q: search.trim(), tier: isArchive ? undefined : route.tier, limit: USERS_PAGE_SIZE, offset }
  const [revision, setRevision] = useState(0)
  const list = useResource(settled ? JSON.stringify(query) : null, () => OpsAdminApi.listUsers(query), { revision })
  const { data } = list

  const lastPage = data && offset > 0 && offset >= data.total && Math.max(1, Math.ceil(data.total / USERS_PAGE_SIZE))
  useEffect(() => {
    if (lastPage) navigateConsole({ ...route, pageNumber: lastPage }, { replace: true })
  }, [lastPage, route])

  function onChanged() {
    setRevision((held) => held + 1)
    onAccessChanged()
  }

  return (
    <ConsoleView>
      <PageHead
        title={base('users.title')}
        sub={stats ? t('opsAccounts.activeSummary', { admins: stats.users.admins, ...stats.users.tiers }) : '\u00a0'}
      />
      {platformProvisioning && <AccountDeletionRequests onCompleted={onChanged} />}
      <Toolbar
        end={
          !isArchive && (
            <Select
              ariaLabel={base('users.colTier')}
              value={route.tier ?? ''}
              options={[{ value: '', label: base('users.allTiers') }, ...tierOptions(base)]}
              onValueChange={(tier) =>
                navigateConsole({ ...route, search, tier: oneOf(TIERS, tier, undefined), pageNumber: undefined })
              }
            />
          )
        }
      >
        <SearchField
          label={isArchive ? t('opsAccounts.archiveSearch') : base('users.searchPh')}
          value={search}
          onValueChange={onSearch}
        />
        <FilterChips
          label={t('opsAccounts.scope')}
          value={scope}
          choices={SCOPES.map((key) => ({ key, label: t(`opsAccounts.${key}`), count: stats?.users[key] ?? '—' }))}
          onChange={(key) =>
            key !== scope && navigateConsole({ page: 'users', filter: key === 'active' ? undefined : key })
          }
        />
      </Toolbar>
      <SectionCard>
        <LoadState of={list} loading={base('users.loadingDetails')} />
        {data && isArchive && <Archive accounts={data.items} />}
        {data &&
          !isArchive &&
          (data.items.length ? (
            <UserTable accounts={data.items} onChanged={onChanged} />
          ) : (
            <EmptyState>{base('users.noUsers')}</EmptyState>
          ))}
        {data && (
          <AdminPager
            total={data.total}
            pageSize={USERS_PAGE_SIZE}
            offset={offset}
            loading={list.loading}
            onPage={(next) => navigateConsole({ ...route, pageNumber: next / USERS_PAGE_SIZE + 1 })}
          />
        )}
      </SectionCard>
    </ConsoleView>
  )
}

function Archive({ accounts }: { accounts: PlatformUserAccount[] }) {
  const [t, base] = [useTranslate(), useBaseTranslate()]
  return (
    <>
      <p className="kv-hint">{t('opsAccounts.archiveHint')}</p>
      <DataTable
        label={t('opsAccounts.deleted')}
        rows={accounts}
        rowKey={(account) => account.id}
        empty={t('opsAccounts.noArchived')}
        columns={[
          { key: 'id', head: base('users.userId'), cell: (account) => <code>{account.id}</code> },
          { key: 'deleted', head: t('opsAccounts.deletedAt'), cell: (account) => shortDateTime(account.deletedAt) },
          { key: 'created', head: base('users.created'), cell: (account) => shortDate(account.createdAt) },
        ]}
      />
    </>
  )
}
