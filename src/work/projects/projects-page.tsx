import { useState } from 'react'
import { api } from '@/core/api'
import { extendedApi } from '@/core/api/extended'
import type { ProjectInput, ProjectRow, ProjectStatus } from '@/core/api/work/projects'
import { progressPercent } from '@/core/format/numbers'
import { useRelativeTime } from '@/core/format/use-time'
import { useTranslate } from '@/core/i18n'
import { openProject } from '@/core/navigation/openers'
import { useResource } from '@/core/resource'
import { isProjectRestricted } from '@/core/rules/work/projects'
import { PeopleStack } from '@/ui/avatars/person-avatar'
import { Button } from '@/ui/button'
import { Card } from '@/ui/card'
import { ColorSwatch } from '@/ui/color-swatch'
import { FieldError } from '@/ui/forms/form-field'
import { submitting } from '@/ui/forms/submitting'
import { Hero } from '@/ui/hero'
import { IconFolder, IconMessage, IconPlus } from '@/ui/icons'
import { Loaded } from '@/ui/loaded'
import { ProgressBar } from '@/ui/progress-bar'
import { EmptyState } from '@/ui/states'
import { Tabs } from '@/ui/tabs'
import { useRequest } from '@/ui/use-request'
import { useDraft } from '../use-draft'
import { ProjectBadges, ProjectFields, trimmed } from './project-parts'

export function ProjectsPage() {
  const t = useTranslate()
  const [filter, setFilter] = useState<ProjectStatus | 'all'>('active')
  const [creating, setCreating] = useState(false)
  const projects = useResource(`projects:${filter}`, () => extendedApi.projects(filter), {
    refreshOn: ['board.changed', 'conversation.updated', 'message.new'],
  })
  const tabs = [
    { key: 'active', label: t('proj.filterActive') },
    { key: 'archived', label: t('proj.filterArchived') },
    { key: 'all', label: t('proj.filterAll') },
  ] as const

  return (
    <div className="kv-view kv-scroll">
      <Hero
        slogan={t('proj.slogan')}
        right={
          <Button variant="primary" icon={<IconPlus />} onClick={() => setCreating(true)}>
            {t('proj.new')}
          </Button>
        }
      >
        <h1>{t('proj.title')}</h1>
        <p>{t('proj.subtitle')}</p>
      </Hero>
      {creating && <NewProjectForm onClose={() => setCreating(false)} />}
      <Tabs<typeof filter> label={t('proj.title')} tabs={tabs} active={filter} onChange={setFilter} />
      <Loaded resource={projects} rows={3} height={120}>
        {({ rows }) =>
          rows.length === 0 ? (
            <Card>
              <EmptyState icon={<IconFolder />}>{t('proj.empty')}</EmptyState>
            </Card>
          ) : (
            <div className="kv-project-grid">
              {rows.map((row) => (
                <ProjectCard key={row.project.id} row={row} />
              ))}
            </div>
          )
        }
      </Loaded>
    </div>
  )
}

function NewProjectForm({ onClose }: { onClose(): void }) {
  const t = useTranslate()
  const { values, set } = useDraft<ProjectInput>({ name: '', description: '' })
  const { busy, error, run } = useRequest()
  const create = () =>
    run(
      () => api.createProject(trimmed(values)),
      ({ id }) => openProject(id),
    )
  return (
    <form className="kv-card kv-card-pad kv-project-form" onSubmit={submitting(create)}>
      <ProjectFields values={values} onChange={set} />
      <div className="kv-actions">
        <Button onClick={onClose}>{t('common.cancel')}</Button>
        <Button type="submit" variant="primary" busy={busy} disabled={!values.name.trim()}>
          {t(busy ? 'proj.creating' : 'proj.create')}
        </Button>
      </div>
      {error && <FieldError>{error}</FieldError>}
    </form>
  )
}

function ProjectCard({ row }: { row: ProjectRow }) {
  const t = useTranslate()
  const ago = useRelativeTime()
  const { project, workCounts, lastActivityAt } = row
  const percent = progressPercent(row.progress)
  return (
    <button type="button" className="kv-card kv-card-pad kv-project-tile" onClick={() => openProject(project.id)}>
      <span className="flex items-center gap-2">
        <ColorSwatch color={project.color} size={12} />
        <b className="kv-cut">{project.name}</b>
        <ProjectBadges status={row.status} restricted={isProjectRestricted(row)} />
      </span>
      <span className="kv-secondary line-clamp-2">{project.description || '—'}</span>
      <span className="grid gap-1">
        {percent === null ? (
          <small>{t('dash.progressUnset')}</small>
        ) : (
          <span className="flex items-center gap-3">
            <ProgressBar percent={percent} className="flex-1" />
            {percent}%
          </span>
        )}
        <small>{t('dash.projectWork', { doing: workCounts.doing, done: workCounts.done })}</small>
      </span>
      <small className="flex flex-wrap items-center gap-x-3">
        <span className="mr-auto flex min-h-8">
          <PeopleStack people={row.members} total={row.memberCount} size={30} />
        </span>
        <span className="flex items-center gap-1">
          <IconMessage />
          {t('proj.conversations', { n: row.conversationCount })}
        </span>
        {lastActivityAt ? t('proj.lastActivity', { time: ago(lastActivityAt) }) : t('proj.noActivity')}
      </small>
    </button>
  )
}
