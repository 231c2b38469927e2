import { Fragment, useRef } from 'react'
import type { AttributionDimension } from '@/core/api/billing/credits'
import type { Day } from '@/core/api/common'
import { extendedApi } from '@/core/api/extended'
import { formatAmount } from '@/core/format/numbers'
import { useLocaleCode, useTranslate } from '@/core/i18n'
import { openWorkItem } from '@/core/navigation/openers'
import { useResource } from '@/core/resource'
import { groupUsageBy, type UsageBucket, usageDrillPath } from '@/core/rules/billing/usage-totals'
import { isOneOf } from '@/core/rules/values'
import { WORK_ITEM_STATUSES } from '@/core/rules/work/work-items'
import { useParticipants } from '@/core/stores/participants'
import { Badge } from '@/ui/badge'
import { Button, LinkButton } from '@/ui/button'
import { Card, CardHead } from '@/ui/card'
import { Select } from '@/ui/forms/select'
import { type Column, DataTable } from '@/ui/table/data-table'
import { WorkItemStatusBadge } from '@/ui/work-status-badge'

interface AttributionStep {
  dim: AttributionDimension
  /** `null` for the calls that have no such thing. */
  key: string | null
  label: string
}

/** Where the card starts, and how far down it has been followed. */
interface CostPath {
  start: AttributionDimension
  trail: AttributionStep[]
}

export const ALL_COSTS: CostPath = { start: 'department', trail: [] }

interface UsageAttributionProps {
  from: Day
  to: Day
  path: CostPath
  onPath(path: CostPath): void
}

/** Follows credits down: department, project, digital employee, work item. */
export function UsageAttributionCard({ from, to, path: { start, trail }, onPath }: UsageAttributionProps) {
  const t = useTranslate()
  const locale = useLocaleCode()
  const participants = useParticipants(({ byId }) => byId)
  const trailLine = useRef<HTMLElement>(null)
  const [by = 'workItem', next] = usageDrillPath(start).slice(trail.length)
  const filters = Object.fromEntries(trail.map(({ dim, key }) => [`${dim}Id`, key]))
  const answer = useResource(`usage:attribution:${from}:${to}:${by}:${JSON.stringify(filters)}`, () =>
    extendedApi.usageAttribution({ from, to, by, filters }),
  )
  const labelOf = (key: string | null) => answer.data?.labels[key ?? '']

  function follow(steps: AttributionStep[]) {
    onPath({ start, trail: steps })
    // The row or link that had the focus goes away.
    trailLine.current?.focus({ preventScroll: true })
  }

  function nameOf(key: string | null): string {
    if (key === null) return t(`adm.attr.none.${by}`)
    const known = labelOf(key)?.name ?? (by === 'agent' ? participants[key]?.name : undefined)
    return known ?? (by === 'workItem' ? t('adm.attr.unknownWork', { id: key }) : key)
  }

  function nameCell({ key }: UsageBucket) {
    const { inactive, status, projectName } = labelOf(key) ?? {}
    return (
      <>
        <span className="kv-actions py-1">
          <span className="whitespace-normal">{nameOf(key)}</span>
          {inactive && <Badge tone="gray">{t(by === 'department' ? 'adm.attr.archived' : 'adm.attr.departed')}</Badge>}
          {isOneOf(WORK_ITEM_STATUSES, status) && <WorkItemStatusBadge status={status} />}
        </span>
        {projectName && <small>{projectName}</small>}
      </>
    )
  }

  function wayOn({ key }: UsageBucket) {
    if (next && next !== 'department') return <span className="kv-more">{t(`adm.attr.drill.${next}`)}</span>
    if (!key || !labelOf(key)) return null
    return (
      <Button size="small" variant="ghost" onClick={() => openWorkItem(key)}>
        {t('as.act.openWork')}
      </Button>
    )
  }

  const columns: Column<UsageBucket>[] = [
    { key: 'name', head: t(`adm.attr.dim.${by}`), cell: nameCell },
    {
      key: 'calls',
      head: t('adm.usage.col.calls'),
      numeric: true,
      cell: ({ totals: { calls, unmeasured } }) => (
        <span className="whitespace-normal">
          {calls.toLocaleString(locale)}{' '}
          {unmeasured > 0 && (
            <span className="kv-text-amber">{`(${t('adm.attr.unmeasuredN', { n: unmeasured })})`}</span>
          )}
        </span>
      ),
    },
    {
      key: 'credits',
      head: t('adm.usage.col.credits'),
      numeric: true,
      cell: ({ totals: { credits } }) =>
        credits === null ? (
          <span className="kv-none">{t('adm.usage.notPriced')}</span>
        ) : (
          <b>{formatAmount(credits, locale)}</b>
        ),
    },
    { key: 'on', cell: wayOn },
  ]

  const backTo = (length: number, label: string) => (
    <LinkButton onClick={() => follow(trail.slice(0, length))}>{label}</LinkButton>
  )

  return (
    <Card className="kv-admin-stack kv-attribution" aria-label={t('adm.attr.title')}>
      <CardHead
        title={t('adm.attr.title')}
        extra={
          <>
            <span className="kv-hint">{t('adm.attr.start')}</span>
            <Select<AttributionDimension>
              inputSize="sm"
              ariaLabel={t('adm.attr.start')}
              options={usageDrillPath('department').map((value) => ({ value, label: t(`adm.attr.dim.${value}`) }))}
              value={start}
              onValueChange={(dimension) => onPath({ start: dimension, trail: [] })}
            />
          </>
        }
      />
      <nav ref={trailLine} className="kv-trail flex-wrap" aria-label={t('adm.attr.title')} tabIndex={-1}>
        {backTo(0, t(`adm.attr.all.${start}`))}
        {trail.map(({ dim, label }, index) => (
          <Fragment key={dim}>
            <i>›</i>
            {index === trail.length - 1 ? <b>{label}</b> : backTo(index + 1, label)}
          </Fragment>
        ))}
        {trail.length > 0 && by !== 'department' && (
          <>
            <i>›</i>
            {t(`adm.attr.by.${by}`)}
          </>
        )}
      </nav>
      <DataTable
        label={t('adm.attr.title')}
        columns={columns}
        rows={answer.data && groupUsageBy(answer.data.rows, by)}
        rowKey={({ key }) => key ?? ''}
        empty={t('adm.usage.empty')}
        failure={answer}
        onOpen={next && (({ key }) => follow([...trail, { dim: by, key, label: nameOf(key) }]))}
      />
      <p className="kv-hint">{t('adm.attr.note')}</p>
    </Card>
  )
}
