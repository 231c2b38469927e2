import { useRef, useState } from 'react'
import { api } from '@/core/api'
import { useBaseTranslate, useLocaleCode } from '@/core/i18n'
import { type Resource, useResource } from '@/core/resource'
import { useParticipants } from '@/core/stores/participants'
import { Button } from '@/ui/button'
import { cssVars } from '@/ui/css-vars'
import { FormField } from '@/ui/forms/form-field'
import { Select } from '@/ui/forms/select'
import { Toggle } from '@/ui/forms/toggle'
import { IconRefresh } from '@/ui/icons'
import { PageHead } from '@/ui/page/page-head'
import { ResizeHandle, usePaneWidth } from '@/ui/resize-handle'
import { EmptyState } from '@/ui/states'
import { Tabs } from '@/ui/tabs'
import { Failure } from '../parts'
import { RunDetail, RunList, StatusFilter, useTraces } from './traces'
import { TriageEconomicsPanel } from './triage-economics'
import { WakeEconomicsPanel } from './wake-economics'
import { useAgentWorkspace, WorkspaceFileDetail, WorkspaceFiles } from './workspace'
import './observability.css'

const OBSERVABILITY_PANELS = [
  { key: 'traces', label: 'obs.panelTraces' },
  { key: 'workspace', label: 'obs.panelWorkspace' },
  { key: 'triage', label: 'obs.panelTriage' },
  { key: 'wakes', label: 'obs.panelWakes' },
] as const
const OBSERVABILITY_WINDOWS = [
  ['6', 'obs.window6h'],
  ['24', 'obs.window24h'],
  ['72', 'obs.window3d'],
  ['168', 'obs.window7d'],
] as const
const HEADS = {
  traces: ['obs.title', 'obs.subtitle'],
  workspace: ['obs.title', 'obs.subtitle'],
  triage: ['obs.triageTitle', 'obs.triageSubtitle'],
  wakes: ['obs.wakesTitle', 'obs.wakesSubtitle'],
} as const

type Panel = (typeof OBSERVABILITY_PANELS)[number]['key']

/** What was read last stays in sight while its panel is closed, and while the next answer is on its way. */
function useSummary<Data>(shown: boolean, name: string, revision: string, load: () => Promise<Data>): Resource<Data> {
  const resource = useResource(shown ? name : null, load, { revision })
  const held = useRef<Data | null>(null)
  held.current = resource.data ?? held.current
  return { ...resource, data: held.current }
}

export function ObservabilityView() {
  const t = useBaseTranslate()
  const locale = useLocaleCode()
  const agents = Object.values(useParticipants(({ byId }) => byId))
    .filter(({ kind, departedAt }) => kind === 'agent' && !departedAt)
    .map(({ id, name }) => ({ value: id, label: name }))
    .sort((a, b) => a.label.localeCompare(b.label, locale))
  const pane = usePaneWidth('sidebar:observability', 380, { min: 280, max: 600 })
  const [panel, setPanel] = useState<Panel>('traces')
  const [agent, setAgent] = useState('all')
  const [hours, setHours] = useState('24')
  const agentId = agent === 'all' ? undefined : agent
  const filter = { agentId, sinceHours: Number(hours) }
  const traces = useTraces(agentId)
  const workspace = useAgentWorkspace(panel === 'workspace', agents)
  const triage = useSummary(panel === 'triage', 'triage-economics', `${agent}:${hours}`, () =>
    api.getTriageEconomics(filter),
  )
  const wakes = useSummary(panel === 'wakes', 'wake-economics', `${agent}:${hours}`, () => api.getWakeEconomics(filter))
  const { loading, error, reload } = { traces, workspace, triage, wakes }[panel]
  const wide = panel === 'triage' || panel === 'wakes'
  const nothing = <EmptyState>{t(loading ? 'common.loading' : 'common.noData')}</EmptyState>

  // One tree for all panels, so that the tabs keep the keyboard's focus.
  return (
    <div
      className={wide ? 'kv-view kv-scroll kv-economics' : 'kv-split kv-obs'}
      style={cssVars({ list: `${pane.width}px` })}
    >
      <div className={wide ? undefined : 'kv-list'}>
        <div className="kv-obs-controls">
          <PageHead title={t(HEADS[panel][0])} sub={t(HEADS[panel][1])}>
            <Button size="small" icon={<IconRefresh />} busy={loading} onClick={reload}>
              {t('obs.refresh')}
            </Button>
          </PageHead>
          <Tabs<Panel>
            label={t('obs.title')}
            tabs={OBSERVABILITY_PANELS.map(({ key, label }) => ({ key, label: t(label) }))}
            active={panel}
            onChange={setPanel}
          />
          <div className="kv-obs-filters">
            {panel === 'workspace' ? (
              <FormField label={t('obs.agentWorkspace')}>
                <Select
                  value={workspace.agentId}
                  disabled={agents.length === 0}
                  options={agents.length ? agents : [{ value: '', label: t('obs.noAgents') }]}
                  onValueChange={workspace.chooseAgent}
                />
              </FormField>
            ) : (
              <FormField label={t('obs.agent')}>
                <Select
                  value={agent}
                  options={[{ value: 'all', label: t('obs.allAgents') }, ...agents]}
                  onValueChange={setAgent}
                />
              </FormField>
            )}
            {panel === 'traces' && <StatusFilter traces={traces} />}
            {wide && (
              <FormField label={t('obs.window')}>
                <Select<string>
                  value={hours}
                  options={OBSERVABILITY_WINDOWS.map(([value, label]) => ({ value, label: t(label) }))}
                  onValueChange={setHours}
                />
              </FormField>
            )}
          </div>
          {panel === 'traces' && (
            <Toggle
              label={t('obs.autoRefresh')}
              description={t('obs.autoRefreshSub')}
              checked={traces.auto}
              onCheckedChange={traces.setAuto}
            />
          )}
          <Failure error={error} />
        </div>
        {panel === 'traces' && <RunList traces={traces} />}
        {panel === 'workspace' && <WorkspaceFiles workspace={workspace} />}
        {!wide && <ResizeHandle {...pane} />}
      </div>
      {!wide && (
        <div className="kv-sheet">
          <div className="kv-scroll kv-obs-detail">
            {panel === 'traces' ? <RunDetail traces={traces} /> : <WorkspaceFileDetail workspace={workspace} />}
          </div>
        </div>
      )}
      {panel === 'triage' && (triage.data ? <TriageEconomicsPanel data={triage.data} everyone={!agentId} /> : nothing)}
      {panel === 'wakes' && (wakes.data ? <WakeEconomicsPanel data={wakes.data} everyone={!agentId} /> : nothing)}
    </div>
  )
}
