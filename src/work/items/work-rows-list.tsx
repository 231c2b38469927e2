import { useState } from 'react'
import { api } from '@/core/api'
import { extendedApi } from '@/core/api/extended'
import type { WorkStatus } from '@/core/api/work/work-items'
import { useTranslate } from '@/core/i18n'
import { useResource } from '@/core/resource'
import { WORK_LIST_LIMIT } from '@/core/rules/work/work-items'
import { Card } from '@/ui/card'
import { Select } from '@/ui/forms/select'
import { Loaded } from '@/ui/loaded'
import { Toolbar } from '@/ui/page/page-head'
import { Segments } from '@/ui/segments'
import { WorkTable } from '@/ui/work-table'
import { optionsOf, usePeopleEmployeesFirst } from '../people'

type StatusFilter = WorkStatus | 'open' | 'any'

function workStatusFilter(filter: StatusFilter): WorkStatus[] | undefined {
  if (filter === 'any') return undefined
  return filter === 'open' ? ['doing', 'todo', 'unclassified'] : [filter]
}

export function WorkTotal({ answer }: { answer: { rows: unknown[]; total: number } | null }) {
  const t = useTranslate()
  if (!answer) return null
  const { rows, total } = answer
  return (
    <span className="kv-hint">
      {t('work.total', { n: total })}
      {total > rows.length && ` · ${t('work.truncated', { n: rows.length })}`}
    </span>
  )
}

export function WorkRowsList() {
  const t = useTranslate()
  const [scope, setScope] = useState<'all' | 'mine'>('all')
  const [status, setStatus] = useState<StatusFilter>('open')
  const [projectId, setProjectId] = useState('')
  const [assigneeId, setAssigneeId] = useState('')
  const people = usePeopleEmployeesFirst()
  const projects = useResource('work-projects', api.listProjects).data ?? []
  const filter = {
    scope,
    status: workStatusFilter(status),
    projectId,
    assigneeId: scope === 'all' ? assigneeId : '',
    limit: WORK_LIST_LIMIT,
  }
  const work = useResource(['work', scope, status, projectId, assigneeId].join(':'), () => extendedApi.work(filter), {
    refreshOn: ['board.changed'],
  })
  const statuses = [
    { value: 'open' as const, label: t('work.statusOpen') },
    { value: 'any' as const, label: t('work.statusAny') },
    ...(['doing', 'todo', 'done', 'unclassified'] as const).map((value) => ({
      value,
      label: t(`work.status.${value}`),
    })),
  ]

  return (
    <>
      <Toolbar end={<WorkTotal answer={work.data} />}>
        <Segments
          label={t('work.title')}
          value={scope}
          onChange={setScope}
          choices={[
            { key: 'all', label: t('work.scopeAll') },
            { key: 'mine', label: t('work.scopeMine') },
          ]}
        />
        <Select
          inputSize="sm"
          ariaLabel={t('dash.colStatus')}
          value={status}
          options={statuses}
          onValueChange={setStatus}
        />
        <Select
          inputSize="sm"
          ariaLabel={t('nav.projects')}
          value={projectId}
          options={optionsOf(t('work.projectAny'), projects)}
          onValueChange={setProjectId}
        />
        {scope === 'all' && (
          <Select
            inputSize="sm"
            ariaLabel={t('dash.colAssignee')}
            value={assigneeId}
            options={optionsOf(t('work.assigneeAny'), people)}
            onValueChange={setAssigneeId}
          />
        )}
      </Toolbar>
      <Card>
        <Loaded resource={work} rows={6}>
          {({ rows }) => <WorkTable rows={rows} empty={t('work.empty')} />}
        </Loaded>
      </Card>
    </>
  )
}
