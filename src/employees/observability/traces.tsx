import { useState } from 'react'
import { api } from '@/core/api'
import type { AgentRun, AgentRunStatus } from '@/core/api/employees/observability'
import { useBaseTranslate } from '@/core/i18n'
import { useResource } from '@/core/resource'
import { dotted } from '@/core/rules/lists'
import { lookUp } from '@/core/rules/values'
import { usePoll } from '@/core/use-poll'
import { AvatarFace } from '@/ui/avatars/avatar-face'
import { Badge } from '@/ui/badge'
import { FormField } from '@/ui/forms/form-field'
import { Select } from '@/ui/forms/select'
import { InfoNote } from '@/ui/info-note'
import { EmptyState, Skeleton } from '@/ui/states'
import { formatClockTime, formatTraceDuration } from './figures'
import { RunEventRow, RunMetaGrid } from './run-event'

const RUNS_SHOWN = 80
const REFRESH_MS = 3000
const RUN_STATUS_FILTERS = ['running', 'stalled', 'failed', 'completed', 'skipped'] as const
const RUN_STATUS_STYLES = {
  running: { key: 'obs.statusRunning', tone: 'blue' },
  stalled: { key: 'obs.statusStalled', tone: 'red' },
  failed: { key: 'obs.statusFailed', tone: 'red' },
  completed: { key: 'obs.statusCompleted', tone: 'green' },
  skipped: { key: 'obs.statusSkipped', tone: 'gray' },
  cancelled: { key: 'obs.statusCancelled', tone: 'gray' },
} as const

export function useTraces(agentId: string | undefined) {
  const [status, setStatus] = useState<AgentRunStatus | 'all'>('all')
  const [auto, setAuto] = useState(true)
  const [selectedId, select] = useState<string>()
  const runs = useResource('agent-runs', () => api.getAgentRuns({ agentId, status, limit: RUNS_SHOWN }), {
    revision: `${agentId}:${status}`,
  })
  const selected = runs.data?.find(({ id }) => id === selectedId) ?? runs.data?.[0]
  // Or a newer run would take the place of the one that is being read.
  if (selected && selected.id !== selectedId) select(selected.id)
  const events = useResource(selected ? `run-events:${selected.id}` : null, () =>
    api.getAgentRunEvents(selected?.id ?? ''),
  )

  function reload() {
    runs.reload()
    events.reload()
  }

  usePoll(auto, REFRESH_MS, () => runs.loading || reload())
  return {
    runs: runs.data,
    events: events.data,
    loading: runs.loading,
    error: runs.error ?? events.error,
    reload,
    selected,
    select,
    status,
    setStatus,
    auto,
    setAuto,
  }
}

type TracesProps = { traces: ReturnType<typeof useTraces> }

export function StatusFilter({ traces }: TracesProps) {
  const t = useBaseTranslate()
  const options = [
    { value: 'all' as const, label: t('obs.allStatuses') },
    ...RUN_STATUS_FILTERS.map((value) => ({ value, label: t(RUN_STATUS_STYLES[value].key) })),
  ]
  return (
    <FormField label={t('obs.status')}>
      <Select value={traces.status} options={options} onValueChange={traces.setStatus} />
    </FormField>
  )
}

function RunStatusBadge({ status }: { status: string }) {
  const t = useBaseTranslate()
  const style = lookUp(RUN_STATUS_STYLES, status)
  return (
    <Badge tone={style?.tone ?? 'gray'} dot compact>
      {style ? t(style.key) : status}
    </Badge>
  )
}

function RunAgentAvatar({
  run: { agentName: name, agentAvatarUrl: avatarUrl },
  size,
}: {
  run: AgentRun
  size: number
}) {
  const [initial = '?'] = name.toUpperCase()
  return (
    <AvatarFace size={size} p={{ id: `run:${name}`, kind: 'agent', name, initial, avatarUrl, avatarBg: '#3E6D94' }} />
  )
}

export function RunList({ traces: { runs, selected, select, error } }: TracesProps) {
  const t = useBaseTranslate()
  if (!runs) return !error && <Skeleton rows={4} height={72} />
  return (
    <div className="kv-scroll">
      {runs.length === 0 && <EmptyState>{t('obs.noTraces')}</EmptyState>}
      {runs.map((run) => (
        <button
          key={run.id}
          type="button"
          className="kv-entry"
          aria-current={run === selected}
          onClick={() => select(run.id)}
        >
          <RunAgentAvatar run={run} size={32} />
          <span className="kv-row-main">
            <span className="kv-entry-title">
              <b className="kv-row-title kv-cut">{run.agentName}</b>
              <RunStatusBadge status={run.status} />
            </span>
            <span className="kv-row-meta kv-cut">
              {dotted(formatClockTime(run.startedAt), formatTraceDuration(run.durationMs), run.stage)}
            </span>
            <span className="kv-secondary line-clamp-2">
              {run.error || run.summary || t('obs.unreadInputs', { n: run.inboxCount })}
            </span>
            <span className="kv-row-meta">
              {run.inboxCount} {t('obs.inbox')} / {run.toolCallCount} {t('obs.tools')} / {run.tokenCount}{' '}
              {t('obs.tokens')}
            </span>
          </span>
        </button>
      ))}
    </div>
  )
}

export function RunDetail({ traces: { selected: run, events } }: TracesProps) {
  const t = useBaseTranslate()
  if (!run) return <EmptyState>{t('obs.pickRun')}</EmptyState>
  return (
    <>
      <header className="flex items-center gap-3">
        <RunAgentAvatar run={run} size={44} />
        <div className="min-w-0">
          <div className="kv-staff-line">
            <h2>{run.agentName}</h2>
            <RunStatusBadge status={run.status} />
          </div>
          <p className="kv-obs-mono">
            {run.id} / {formatClockTime(run.startedAt)} / {run.stage ?? t('common.idle')}
          </p>
        </div>
      </header>
      {(run.error || run.summary) && (
        <InfoNote tone={run.error ? 'alarm' : 'quiet'}>{run.error || run.summary}</InfoNote>
      )}
      <RunMetaGrid
        items={{
          'obs.metaDuration': formatTraceDuration(run.durationMs),
          'obs.metaInbox': run.inboxCount,
          'obs.metaTools': run.toolCallCount,
          'obs.metaTokens': run.tokenCount,
        }}
      />
      {events?.length === 0 && <EmptyState>{t('obs.noEvents')}</EmptyState>}
      <ol>
        {events?.map((event) => (
          <RunEventRow key={event.id} event={event} />
        ))}
      </ol>
    </>
  )
}
