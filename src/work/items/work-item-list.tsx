import { useState } from 'react'
import { extendedApi } from '@/core/api/extended'
import type { WorkItem, WorkItemStatus } from '@/core/api/work/work-items'
import { useBoardColumnTitle } from '@/core/format/labels'
import { useRelativeTime } from '@/core/format/use-time'
import { useTranslate } from '@/core/i18n'
import { openWorkItem } from '@/core/navigation/openers'
import { useResource } from '@/core/resource'
import {
  OPEN_WORK_ITEM_STATUSES,
  WORK_ITEM_STATUSES,
  WORK_LIST_LIMIT,
  workItemStatusKey,
} from '@/core/rules/work/work-items'
import { PersonMiniAvatar } from '@/ui/avatars/person-avatar'
import { Card } from '@/ui/card'
import { ColorSwatch } from '@/ui/color-swatch'
import { Select } from '@/ui/forms/select'
import { Checkbox } from '@/ui/forms/toggle'
import { Toolbar } from '@/ui/page/page-head'
import { type Column, DataTable } from '@/ui/table/data-table'
import { WorkItemStatusBadge } from '@/ui/work-status-badge'
import { ControlButtons, useWorkControl } from './control'
import { WorkTotal } from './work-rows-list'
import './items.css'

export function WorkItemList({ created }: { created: number }) {
  const t = useTranslate()
  const ago = useRelativeTime()
  const titleOf = useBoardColumnTitle()
  const [filter, setFilter] = useState<WorkItemStatus | 'active' | 'all'>('active')
  const [includeArchived, setIncludeArchived] = useState(false)
  const status = filter === 'active' ? OPEN_WORK_ITEM_STATUSES : WORK_ITEM_STATUSES.filter((each) => each === filter)
  const items = useResource(
    `work-items:${filter}:${includeArchived}`,
    () =>
      extendedApi.workItems({ includeArchived, status: filter === 'all' ? undefined : status, limit: WORK_LIST_LIMIT }),
    { refreshOn: ['board.changed'], revision: created },
  )
  const filters = [
    { value: 'active' as const, label: t('wi.filterOpen') },
    { value: 'all' as const, label: t('wi.filterAll') },
    ...WORK_ITEM_STATUSES.map((value) => ({
      value,
      label: t('wi.filterStatus', { status: t(workItemStatusKey(value)) }),
    })),
  ]
  const columns: Column<WorkItem>[] = [
    {
      key: 'title',
      head: t('wi.col.title'),
      cell: ({ title }) => <b className="kv-item-name line-clamp-3">{title}</b>,
    },
    { key: 'status', head: t('wi.col.status'), cell: ({ status }) => <WorkItemStatusBadge status={status} /> },
    {
      key: 'owner',
      head: t('wi.col.owner'),
      wideOnly: true,
      cell: ({ owner }) =>
        owner && (
          <span className="kv-named">
            <PersonMiniAvatar person={owner} size={22} />
            <span className="kv-cut">{owner.name}</span>
          </span>
        ),
    },
    {
      key: 'project',
      head: t('wi.col.project'),
      wideOnly: true,
      cell: ({ project }) =>
        project && (
          <span className="kv-named">
            <ColorSwatch color={project.color} />
            <span className="kv-cut">{project.name}</span>
          </span>
        ),
    },
    {
      key: 'card',
      head: t('wi.col.card'),
      wideOnly: true,
      cell: ({ card }) =>
        card && (
          <span className="kv-named">
            <span className="kv-cut">{titleOf(card.columnTitle)}</span>
          </span>
        ),
    },
    {
      key: 'updated',
      head: t('wi.col.updated'),
      wideOnly: true,
      cell: ({ updatedAt }) => <span className="kv-none">{ago(updatedAt)}</span>,
    },
    {
      key: 'actions',
      head: t('wi.col.actions'),
      cell: (item) => item.control?.canControl && <WorkItemRow item={item} onDone={items.reload} />,
    },
  ]

  return (
    <>
      <Toolbar end={<WorkTotal answer={items.data} />}>
        <Select
          inputSize="sm"
          ariaLabel={t('wi.col.status')}
          value={filter}
          options={filters}
          onValueChange={setFilter}
        />
        <Checkbox label={t('work.showArchived')} checked={includeArchived} onCheckedChange={setIncludeArchived} />
      </Toolbar>
      <Card className="kv-item-list">
        <DataTable
          label={t('wi.listTitle')}
          columns={columns}
          rows={items.data?.rows}
          rowKey={({ id }) => id}
          empty={t('wi.listEmpty')}
          failure={items}
          onOpen={({ id }) => openWorkItem(id)}
        />
      </Card>
    </>
  )
}

function WorkItemRow({ item, onDone }: { item: WorkItem; onDone(): void }) {
  const control = useWorkControl(item.id, { onDone })
  return (
    <>
      <ControlButtons quiet status={item.status} hasRuns={Boolean(item.control?.runningRuns)} control={control} />
      <p role="status" className="kv-hint empty:hidden">
        {control.error ?? control.stopLine}
      </p>
    </>
  )
}
