import type { ProjectInput, ProjectOverview, ProjectStatus } from '@/core/api/work/projects'
import { failureText } from '@/core/format/failures'
import { useTranslate } from '@/core/i18n'
import { orgErrorKey } from '@/core/rules/company/organisation'
import { PROJECT_DESCRIPTION_MAX, PROJECT_NAME_MAX, type ProjectView } from '@/core/rules/work/projects'
import { useUserId } from '@/core/session/session'
import { useCompanyRole } from '@/core/stores/company-role'
import { Badge } from '@/ui/badge'
import { Input } from '@/ui/forms/input'
import { useRequest } from '@/ui/use-request'
import './projects.css'

export interface ProjectProps {
  data: ProjectOverview
  onChanged(): void
}

export function useProjectView({ project, members }: ProjectOverview): ProjectView {
  return { status: project.status, members, viewerRole: useCompanyRole(), viewerId: useUserId() }
}

export function useProjectAction() {
  const t = useTranslate()
  return useRequest((failure) => failureText(t, failure, orgErrorKey))
}

export function ProjectBadges({ status, restricted }: { status: ProjectStatus; restricted?: boolean }) {
  const t = useTranslate()
  return (
    <>
      {status === 'active' ? (
        <Badge tone="blue">{t('proj.statusActive')}</Badge>
      ) : (
        <Badge tone="gray">{t('proj.statusArchived')}</Badge>
      )}
      {restricted && <Badge tone="amber">{t('proj.visibility.badge')}</Badge>}
    </>
  )
}

export const trimmed = ({ name, description }: ProjectInput) => ({ name: name.trim(), description: description.trim() })

export function ProjectFields({
  values,
  onChange,
}: {
  values: ProjectInput
  onChange(changes: Partial<ProjectInput>): void
}) {
  const t = useTranslate()
  const field = (name: keyof ProjectInput) => ({
    'aria-label': t(`proj.${name}`),
    placeholder: t(`proj.${name}`),
    value: values[name],
  })
  return (
    <>
      <Input
        autoFocus
        {...field('name')}
        maxLength={PROJECT_NAME_MAX}
        onChange={({ target }) => onChange({ name: target.value })}
      />
      <Input
        {...field('description')}
        maxLength={PROJECT_DESCRIPTION_MAX}
        onChange={({ target }) => onChange({ description: target.value })}
      />
    </>
  )
}
