import { useEffect, useState } from 'react'
import { extendedApi } from '@/core/api/extended'
import type { Approval } from '@/core/api/inbox/approvals'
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

/** By id, each with the ids of those below it. */
type Held = ReadonlyMap<string, { approval: Approval; below: string[] }>

/** What is decided here stays in its place, or the next request's button would come under a repeated press. */
function withHeld(rows: Approval[], held: Held): Approval[] {
  return [...held.values()].reduce((list, { approval, below }) => {
    if (list.some(({ id }) => id === approval.id)) return list
    const next = list.findIndex(({ id }) => below.includes(id))
    return list.toSpliced(next < 0 ? list.length : next, 0, approval)
  }, rows)
}

export function ApprovalsPage() {
  const t = useTranslate()
  const [tab, setTab] = useState<(typeof TABS)[number]>('pending')
  const list = useResource(`approvals:${tab}`, () => extendedApi.approvals(tab, LIST_LIMIT), {
    refreshOn: APPROVALS_REFRESH_EVENTS,
  })
  useEffect(() => {
    if (list.data) refreshApprovalBadges()
  }, [list.data])
  const [held, setHeld] = useState<Held>(new Map())
  const rows = list.data && withHeld(list.data.rows, held)

  function rowOf(approval: Approval, index: number, rows: Approval[]) {
    const { id } = approval
    const below = rows.slice(index + 1).map((each) => each.id)
    const hold = (approval: Approval) => setHeld((held) => new Map(held).set(id, { approval, below }))
    async function showOutcome() {
      // The list may lack it by now, and a lost answer doesn't tell how it ended.
      await extendedApi.approval(id).then(hold, () => {})
      list.reload()
    }
    return (
      <li key={id}>
        <ApprovalRow approval={approval} onDeciding={() => hold(approval)} onDecided={showOutcome} />
      </li>
    )
  }

  return (
    <InboxPage title={t('ap.title')} intro={t('ap.intro')} slogan={t('ap.slogan')}>
      <Card>
        <CardHead icon={<IconCheckCircle />} title={t('ap.title')} />
        <Tabs<typeof tab>
          label={t('ap.title')}
          tabs={TABS.map((key) => ({ key, label: t(`ap.tab.${key}`) }))}
          active={tab}
          onChange={(next) => {
            setTab(next)
            setHeld(new Map())
          }}
        />
        <InboxList resource={list} rowHeight={90} empty={t(tab === 'decided' ? 'ap.emptyDecided' : 'ap.empty')}>
          {rows?.map(rowOf)}
        </InboxList>
      </Card>
    </InboxPage>
  )
}
