import { useState } from 'react'
import { type BaseTranslate, useBaseTranslate } from '@/core/i18n'
import { ConsoleDrawer } from '@/ui/console/console-drawer'
import { Segments } from '@/ui/segments'
import { EmptyState } from '@/ui/states'
import { AdminPager } from '@/ui/table/admin-pager'
import { type ObservabilityScope, OpsAdminApi } from '../api/ops'
import { LlmCallDetail } from './call-detail'
import type { Unit } from './figures'
import { PurposeDot, ReadState, useRead } from './parts'
import { purposeLabel } from './purposes'

export type DrillTarget =
  | { kind: 'bucket'; purpose: string; model: string; source: string }
  | { kind: 'agent'; agentId: string; agentName?: string }
  | { kind: 'daemon'; daemonVersion: string; source: string }
  | { kind: 'run'; runId: string }

const DRILL_PAGE_SIZE = 100
const DrillSortKeys = [
  ['cost', 'adminobs.sortCost'],
  ['latency', 'adminobs.sortLatency'],
  ['hop', 'adminobs.sortHop'],
  ['created', 'adminobs.sortCreated'],
] as const

function headOf(target: DrillTarget, t: BaseTranslate) {
  switch (target.kind) {
    case 'bucket':
      return {
        title: purposeLabel(t, target.purpose),
        sub: `${target.model} · ${target.source}`,
        mark: <PurposeDot purpose={target.purpose} />,
      }
    case 'agent':
      return { title: target.agentName ?? t('adminobs.drillAgentTitle'), sub: target.agentId }
    case 'daemon':
      return { title: t('adminobs.versionPrefix', { version: target.daemonVersion }), sub: target.source }
    case 'run':
      return { title: t('adminobs.drillRunTitle'), sub: target.runId }
  }
}

interface DrillProps {
  target: DrillTarget
  scope: ObservabilityScope
  unit: Unit
  refreshSignal: number
  /** `null` closes the panel. */
  onTarget(target: DrillTarget | null): void
}

export function ObservabilityDrill({ target, scope, unit, refreshSignal, onTarget }: DrillProps) {
  const t = useBaseTranslate()
  const [sortBy, setSortBy] = useState('cost')
  const { kind, agentName, ...narrowing } = { agentName: undefined, ...target }
  const listing = { ...scope, ...narrowing, sortBy, limit: DRILL_PAGE_SIZE }
  // A position holds for one listing and one refresh; any other begins at its first page.
  const listingKey = JSON.stringify([listing, refreshSignal])
  const [moved, setMoved] = useState<{ listingKey: string; offset: number; asOf: string } | null>(null)
  if (moved && moved.listingKey !== listingKey) setMoved(null)
  const query = { ...listing, offset: moved?.offset ?? 0, asOf: moved?.asOf }
  const read = useRead(query, () => OpsAdminApi.observabilityLlmCalls(query), refreshSignal)
  const page = read.data

  const bar = (
    <div className="flex flex-wrap items-center justify-between gap-2">
      <Segments
        label={t('adminobs.sortLabel')}
        choices={DrillSortKeys.map(([key, label]) => ({ key, label: t(label) }))}
        value={sortBy}
        onChange={setSortBy}
      />
      {page && (
        <AdminPager
          total={page.total}
          pageSize={DRILL_PAGE_SIZE}
          offset={query.offset}
          onPage={(offset) => setMoved({ listingKey, offset, asOf: page.asOf })}
        />
      )}
    </div>
  )
  return (
    <ConsoleDrawer air wide {...headOf(target, t)} bar={bar} onClose={() => onTarget(null)}>
      <ReadState of={read} onRetry={read.reload} />
      {page?.rows.length === 0 && <EmptyState>{t('adminobs.noCalls')}</EmptyState>}
      {page?.rows.map((call) => (
        <LlmCallDetail
          key={call.id}
          call={call}
          unit={unit}
          onJumpToRun={(runId) => onTarget({ kind: 'run', runId })}
          onJumpToAgent={(agentId) => onTarget({ kind: 'agent', agentId, agentName: call.agentName })}
        />
      ))}
    </ConsoleDrawer>
  )
}
