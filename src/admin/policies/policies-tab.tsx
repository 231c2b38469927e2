import { useState } from 'react'
import { api } from '@/core/api'
import type { CompanyMembership } from '@/core/api/account/account'
import type { Member } from '@/core/api/company/companies'
import { extendedApi } from '@/core/api/extended'
import { formatDate, formatMoment } from '@/core/format/time'
import { useLocaleCode, useTranslate } from '@/core/i18n'
import { Slot } from '@/core/registry'
import { useResource } from '@/core/resource'
import { effectiveRole } from '@/core/rules/company/roles'
import { useSession } from '@/core/session/session'
import { useFeatureFlag } from '@/core/stores/features'
import { Badge } from '@/ui/badge'
import { Button } from '@/ui/button'
import { Card, CardHead } from '@/ui/card'
import { FieldError } from '@/ui/forms/form-field'
import { Checkbox } from '@/ui/forms/toggle'
import { IconEye, IconUsers } from '@/ui/icons'
import { Loaded } from '@/ui/loaded'
import { EmptyState } from '@/ui/states'
import { useRequest } from '@/ui/use-request'
import { RolePolicies, RolesCard } from './roles-card'

export function PoliciesTab() {
  const company = useSession(({ companies, activeCompanyId }) => companies.find(({ id }) => id === activeCompanyId))
  const replayOn = useFeatureFlag('kovra_work_replay')
  if (!company) return <RolesCard />
  const companyId = company.id
  return (
    <div className="kv-steady kv-admin-cards kv-admin-policies">
      <RolesCard />
      <MembersCard company={company} />
      {replayOn && <PlatformAccessCard companyId={companyId} />}
      <Slot name="CompanyEgressCard" props={{ companyId }} />
      <Slot name="CompanyEmailCard" props={{ companyId }} />
    </div>
  )
}

function MembersCard({ company }: { company: CompanyMembership }) {
  const t = useTranslate()
  const locale = useLocaleCode()
  const companyCount = useSession(({ companies }) => companies.length)
  const members = useResource(`members:${company.id}`, () => api.listWorkspaceMembers(company.id))
  const [dialog, setDialog] = useState<'settings' | 'invite' | null>(null)

  function onClose() {
    setDialog(null)
    members.reload()
  }

  function row({ id, name, email, joinedAt, ...member }: Member) {
    const role = effectiveRole(member.role)
    return (
      <li key={id} className="kv-admin-row">
        <span className="kv-row-main">
          <b className="kv-row-title kv-cut">{name}</b>
          <span className="kv-row-meta kv-cut">{email}</span>
        </span>
        <Badge tone={RolePolicies[role].tone}>{t(`role.${role}`)}</Badge>
        <time className="kv-hint tabular-nums">{formatDate(joinedAt, locale)}</time>
      </li>
    )
  }

  const manage = (
    <Button size="small" onClick={() => setDialog('settings')}>
      {t('adm.manageMembers')}
    </Button>
  )
  return (
    <Card aria-label={t('adm.members')}>
      <CardHead icon={<IconUsers />} title={t('adm.members')} extra={manage} />
      <Loaded resource={members} rows={3}>
        {(list) => (list.length > 0 ? <ul>{list.map(row)}</ul> : <EmptyState>{t('common.empty')}</EmptyState>)}
      </Loaded>
      {dialog === 'settings' && (
        <Slot
          name="WorkspaceSettingsDialog"
          props={{ company, companyCount, onInvite: () => setDialog('invite'), onClose }}
        />
      )}
      {dialog === 'invite' && (
        <Slot
          name="InviteDialog"
          props={{ companyId: company.id, companyName: company.name, actorRole: company.role, onClose }}
        />
      )}
    </Card>
  )
}

function PlatformAccessCard({ companyId }: { companyId: string }) {
  const t = useTranslate()
  const locale = useLocaleCode()
  const access = useResource(`platform-access:${companyId}`, extendedApi.platformAccess)
  const { busy, error, run } = useRequest(() => t('adm.platformAccess.saveFailed'))

  return (
    <Card className="kv-admin-stack">
      <CardHead icon={<IconEye />} title={t('adm.platformAccess.title')} />
      <p className="kv-secondary">{t('adm.platformAccess.body')}</p>
      <Loaded resource={access} rows={1}>
        {({ workProcess: { granted, answered, updatedAt } }) => (
          <>
            <Checkbox
              label={t('adm.platformAccess.toggle')}
              checked={granted}
              disabled={busy}
              onCheckedChange={(next) => run(() => extendedApi.setPlatformAccess(next).then(access.reload))}
            />
            <p role="status" className="kv-hint">
              {answered
                ? t(granted ? 'adm.platformAccess.on' : 'adm.platformAccess.off', {
                    at: formatMoment(updatedAt ?? '', locale),
                  })
                : t('adm.platformAccess.unanswered')}
            </p>
          </>
        )}
      </Loaded>
      {error && <FieldError>{error}</FieldError>}
    </Card>
  )
}
