import { useState } from 'react'
import { extendedApi } from '@/core/api/extended'
import type { ProjectOverview } from '@/core/api/work/projects'
import { progressPercent } from '@/core/format/numbers'
import { useTranslate } from '@/core/i18n'
import { useKovraNav } from '@/core/navigation/nav'
import { useResource } from '@/core/resource'
import { PeopleStack } from '@/ui/avatars/person-avatar'
import { IconButton } from '@/ui/button'
import { ColorSwatch } from '@/ui/color-swatch'
import { DocumentList } from '@/ui/document-list'
import { IconArrowRight, IconHidePanel } from '@/ui/icons'
import { takeLostFocusLater } from '@/ui/layers/focus'
import { ProgressBar } from '@/ui/progress-bar'
import { LoadFailed, Skeleton } from '@/ui/states'
import { Tabs } from '@/ui/tabs'
import { openWork, ProjectWork } from './project-work'

const TABS = ['detail', 'work', 'knowledge'] as const
type Tab = (typeof TABS)[number]

/** Beside a conversation that belongs to a project: what it is about, its open work and its documents. */
export function ProjectChatPanel({ projectId, onClose }: { projectId: string; onClose(): void }) {
  const t = useTranslate()
  const [tab, setTab] = useState<Tab>('work')
  const { data, error, reload } = useResource(
    `chat-project:${projectId}`,
    () => extendedApi.projectOverview(projectId),
    {
      refreshOn: ['board.changed', 'doc.changed'],
    },
  )
  const openProject = () => useKovraNav.getState().go({ name: 'project', projectId, tab: 'overview' })
  const labels: Record<Tab, string> = {
    detail: t('chatp.tab.detail'),
    work: t('chatp.tab.work', { n: data ? openWork(data).length : '…' }),
    knowledge: t('chatp.tab.knowledge'),
  }

  return (
    <aside className="kv-panel" aria-label={t('chatp.show')}>
      <header className="kv-pane-head gap-2">
        {data ? (
          <button type="button" className="min-w-0" title={t('chatp.openProject')} onClick={openProject}>
            <ColorSwatch color={data.project.color} />
            <span className="kv-cut">{data.project.name}</span>
            <IconArrowRight />
          </button>
        ) : (
          <span />
        )}
        <IconButton ref={takeLostFocusLater} label={t('chatp.hide')} onClick={onClose}>
          <IconHidePanel size={18} />
        </IconButton>
      </header>
      <Tabs<Tab>
        className="flex-none"
        label={t('chatp.show')}
        tabs={TABS.map((key) => ({ key, label: labels[key] }))}
        active={tab}
        onChange={setTab}
      />
      <div role="tabpanel" aria-label={labels[tab]} className="kv-scroll auto-rows-max grid-cols-1">
        {!data && (error ? <LoadFailed error={error} onRetry={reload} /> : <Skeleton rows={4} />)}
        {data && tab === 'detail' && <ProjectDetail overview={data} />}
        {data && tab === 'work' && <ProjectWork overview={data} onChanged={reload} />}
        {data && tab === 'knowledge' && (
          <div className="kv-card kv-card-pad">
            <DocumentList docs={data.documents} showProject={false} empty={t('proj.docsEmpty')} />
          </div>
        )}
      </div>
    </aside>
  )
}

function ProjectDetail({ overview: { project, stats, members } }: { overview: ProjectOverview }) {
  const t = useTranslate()
  const percent = progressPercent(stats.progress)
  return (
    <div className="kv-card kv-card-pad">
      {project.description && <p className="kv-secondary whitespace-pre-line wrap-anywhere">{project.description}</p>}
      <h2 className="kv-label-small mb-2 justify-between first:mt-0">
        {t('proj.progressTitle')}
        <span className="tabular-nums">{percent === null ? '—' : `${percent}%`}</span>
      </h2>
      {percent === null ? (
        <p className="kv-hint">{t('dash.progressUnset')}</p>
      ) : (
        <ProgressBar percent={percent} className="block w-full" />
      )}
      <h2 className="kv-label-small mb-2">{t('chatp.members')}</h2>
      {members.length > 0 ? (
        <PeopleStack people={members.map(({ person }) => person)} size={32} max={8} />
      ) : (
        <p className="kv-hint">{t('proj.membersEmpty')}</p>
      )}
    </div>
  )
}
