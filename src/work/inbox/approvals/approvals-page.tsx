import { useEffect, useState } from 'react'
import { extendedApi } from '@/core/api/extended'
import { useTranslate } from '@/core/i18n'
import { useResource } from '@/core/resource'
import { APPROVALS_REFRESH_EVENTS } from '@/core/rules/inbox/approvals'
import { refreshApprovalBadges } from '@/core/stores/badges'
import { Card, CardHead } from '@/ui/card'
import { IconCheckCircle } from '@/ui/icons'
import { Tabs } from '@/ui/tabs'
import { InboxList, InboxPage } from '../inbox-page'
import { ApprovalRow } from './approval-row'

const TABS = ['pending', 'decided', 'all'] as const
const LIST_LIMIT = 100

export function ApprovalsPage() {
  const t = useTranslate()
  const [tab, setTab] = useState<(typeof TABS)[number]>('pending')
  const list = useResource(`approvals:${tab}`, () => extendedApi.approvals(tab, LIST_LIMIT), {
    refreshOn: APPROVALS_REFRESH_EVENTS,
  })
  useEffect(() => {
    if (list.data) refreshApprovalBadges()
  }, [list.data])

  return (
    <InboxPage title={t('ap.title')} intro={t('ap.intro')} slogan={t('ap.slogan')}>
      <Card>
        <CardHead icon={<IconCheckCircle />} title={t('ap.title')} />
        <Tabs<typeof tab>
          label={t('ap.title')}
          tabs={TABS.map((key) => ({ key, label: t(`ap.tab.${key}`) }))}
          active={tab}
          onChange={setTab}
        />
        <InboxList resource={list} rowHeight={90} empty={t(tab === 'decided' ? 'ap.emptyDecided' : 'ap.empty')}>
          {list.data?.rows.map((approval) => (
            <li key={approval.id}>
              <ApprovalRow approval={approval} onDecided={list.reload} />
            </li>
          ))}
        </InboxList>
      </Card>
    </InboxPage>
  )
}
