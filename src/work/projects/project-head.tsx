import { useState } from 'react'
import { api } from '@/core/api'
import { extendedApi } from '@/core/api/extended'
import type { Progress, Project } from '@/core/api/work/projects'
import { progressPercent } from '@/core/format/numbers'
import { formatDate } from '@/core/format/time'
import { useLocaleCode, useTranslate } from '@/core/i18n'
import { useKovraNav } from '@/core/navigation/nav'
import { useResource } from '@/core/resource'
import { dotted } from '@/core/rules/lists'
import { canManageProject } from '@/core/rules/work/projects'
import { useIsManager } from '@/core/stores/company-role'
import { Button } from '@/ui/button'
import { Card } from '@/ui/card'
import { ColorSwatch } from '@/ui/color-swatch'
import { FieldError } from '@/ui/forms/form-field'
import { submitting } from '@/ui/forms/submitting'
import { useRecordForm } from '@/ui/forms/use-record-form'
import { Hero } from '@/ui/hero'
import { IconLink, IconSettings, IconTerminal } from '@/ui/icons'
import { Popover, usePopover } from '@/ui/layers/popover'
import { ProgressBar } from '@/ui/progress-bar'
import { useRequest } from '@/ui/use-request'
import { ProjectBadges, ProjectFields, type ProjectProps, trimmed, useProjectView } from './project-parts'
import { ProjectWorkspaceDialog } from './workspace-dialog'

export function ProjectHead({ data, onChanged, onLink }: ProjectProps & { onLink?(): void }) {
  const t = useTranslate()
  const locale = useLocaleCode()
  const { project } = data
  const canManage = canManageProject(useProjectView(data))
  const canEditWorkspace = useIsManager() && project.status === 'active'
  const workspace = useResource(`project-workspace:${project.id}`, () => extendedApi.projectWorkspace(project.id))
  const [showsWorkspace, setShowsWorkspace] = useState(false)
  const isEnabled = workspace.data?.enabled === true
  const saved = workspace.data?.workspace ?? null
  const summary = dotted(saved?.localPath, saved?.defaultProvider, saved?.defaultModel)

  return (
    <Hero slogan={t('proj.slogan')} minHeight={150} right={<ProjectProgressCard progress={data.stats.progress} />}>
      <div className="kv-project-trail">
        <button type="button" onClick={() => useKovraNav.getState().go({ name: 'projects' })}>
          {t('proj.breadcrumb')}
        </button>
        <span aria-hidden>/</span>
        <span className="kv-cut">{project.name}</span>
      </div>
      <div className="kv-actions">
        <ColorSwatch color={project.color} size={14} />
        <h1>{project.name}</h1>
        <ProjectBadges status={project.status} restricted={data.visibilitySetting?.restricted} />
      </div>
      <p>{dotted(t('proj.createdAt', { date: formatDate(project.createdAt, locale) }), project.description)}</p>
      <div className="kv-actions mt-2">
        {canManage && <ProjectSettingsCard project={project} onChanged={onChanged} />}
        {isEnabled && (
          <Button
            size="small"
            className="max-w-full"
            icon={<IconTerminal />}
            title={summary || undefined}
            onClick={() => setShowsWorkspace(true)}
          >
            {t('proj.workspace')}
            {summary && <code className="kv-cut">{summary}</code>}
          </Button>
        )}
        {onLink && (
          <Button size="small" icon={<IconLink />} onClick={onLink}>
            {t('proj.links')}
          </Button>
        )}
      </div>
      {isEnabled && showsWorkspace && (
        <ProjectWorkspaceDialog
          projectId={project.id}
          initial={saved}
          canEdit={canEditWorkspace}
          onSaved={workspace.reload}
          onClose={() => setShowsWorkspace(false)}
        />
      )}
    </Hero>
  )
}

function ProjectProgressCard({ progress }: { progress?: Progress }) {
  const t = useTranslate()
  const percent = progressPercent(progress)
  return (
    <Card className="kv-project-progress">
      <div>
        <h2>{t('proj.progressTitle')}</h2>
        <b>{percent === null ? '—' : `${percent}%`}</b>
      </div>
      {percent !== null && <ProgressBar percent={percent} />}
      <small>
        {progress && percent !== null ? t('proj.progressDetail', { ...progress }) : t('proj.progressUnsetHint')}
      </small>
    </Card>
  )
}

function ProjectSettingsCard({ project, onChanged }: { project: Project; onChanged(): void }) {
  const t = useTranslate()
  const { anchor, trigger, close } = usePopover()
  function done() {
    close()
    onChanged()
  }
  return (
    <>
      <Button size="small" icon={<IconSettings />} {...trigger}>
        {t('proj.settings')}
      </Button>
      {anchor && (
        <Popover anchor={anchor} gap={8} label={t('proj.settings')} style={{ width: 320 }} onClose={close}>
          <SettingsForm project={project} onDone={done} onCancel={close} />
        </Popover>
      )}
    </>
  )
}

interface SettingsFormProps {
  project: Project
  onDone(): void
  onCancel(): void
}

function SettingsForm({ project, onDone, onCancel }: SettingsFormProps) {
  const { id, status } = project
  const t = useTranslate()
  const { values, change, over, readNewest } = useRecordForm(project, ({ name, description }) => ({
    name,
    description,
  }))
  const { busy, error, run } = useRequest()
  const isActive = status === 'active'
  const save = () =>
    run(async () => {
      const read = async () => (await extendedApi.projectOverview(id)).project
      await api.updateProject(id, trimmed(over(await readNewest(read, 'description'))))
      onDone()
    })
  return (
    <form className="grid gap-2 p-3" onSubmit={submitting(save)}>
      {isActive && <ProjectFields values={values} onChange={change} />}
      <div className="kv-actions justify-between">
        <Button size="small" disabled={busy} onClick={() => run(() => api.archiveProject(id, isActive).then(onDone))}>
          {t(isActive ? 'proj.archive' : 'proj.unarchive')}
        </Button>
        {isActive && (
          <span className="kv-actions">
            <Button size="small" variant="ghost" disabled={busy} onClick={onCancel}>
              {t('common.cancel')}
            </Button>
            <Button type="submit" size="small" variant="primary" disabled={busy || !values.name.trim()}>
              {t('proj.rename')}
            </Button>
          </span>
        )}
      </div>
      {error && <FieldError>{error}</FieldError>}
    </form>
  )
}
