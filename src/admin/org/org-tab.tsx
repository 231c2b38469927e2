import { extendedApi } from '@/core/api/extended'
import { failureText } from '@/core/format/failures'
import { useTranslate } from '@/core/i18n'
import { useResource } from '@/core/resource'
import { orgErrorKey } from '@/core/rules/company/organisation'
import { Loaded } from '@/ui/loaded'
import { NoticeLine, useNotice } from '../notice'
import { DepartmentsCard } from './departments-card'
import { EmployeeOrgCard, MemberDepartmentsCard } from './placement-cards'
import { PositionsCard } from './positions-card'

export function OrgTab({ readOnly }: { readOnly: boolean }) {
  const t = useTranslate()
  const org = useResource('kovra-org', extendedApi.org, {
    refreshOn: ['participants.added', 'participants.roster_changed'],
  })
  const notice = useNotice((failure) => failureText(t, failure, orgErrorKey))

  const run = (action: () => Promise<unknown>, successText = t('org.saved')) =>
    notice.run(() => action().then(org.reload), successText)

  return (
    <Loaded resource={org} rows={5}>
      {(snapshot) => {
        const card = { snapshot, busy: notice.busy, run, readOnly }
        return (
          <>
            <p className="kv-hint">{t('org.hint')}</p>
            {readOnly && <p className="kv-hint">{t('org.readOnlyHint')}</p>}
            <div className="kv-admin-cards">
              <DepartmentsCard {...card} />
              <PositionsCard {...card} />
              <MemberDepartmentsCard {...card} />
              <EmployeeOrgCard {...card} />
            </div>
            <div className="kv-org-notice">
              <NoticeLine notice={notice} />
            </div>
          </>
        )
      }}
    </Loaded>
  )
}
