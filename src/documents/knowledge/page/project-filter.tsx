import type { ReactNode } from 'react'
import type { KnowledgeLibrary } from '@/core/api/knowledge/knowledge'
import { useTranslate } from '@/core/i18n'
import { projectKnowledgeCountLabel } from '@/core/rules/knowledge/knowledge'
import { ColorSwatch } from '@/ui/color-swatch'
import { IconBook, IconFolder } from '@/ui/icons'

interface ProjectFilterProps {
  projects: KnowledgeLibrary['projects']
  /** A project's id, "none" for what has no project, or nothing for all. */
  value: string | undefined
  onChange(value: string | undefined): void
}

export function ProjectFilter({ projects, value, onChange }: ProjectFilterProps) {
  const t = useTranslate()
  const entry = (id: string | undefined, mark: ReactNode, name: string, count?: { label: string; title?: string }) => (
    <button key={id} type="button" className="kv-entry" aria-current={id === value} onClick={() => onChange(id)}>
      {mark}
      <span>
        <span className="kv-cut">{name}</span>
        {count && <small title={count.title}>{count.label}</small>}
      </span>
    </button>
  )
  return (
    <aside className="kv-knowledge-projects" aria-label={t('kn.byProject')}>
      {entry(undefined, <IconBook />, t('kn.all'))}
      {entry('none', <IconFolder />, t('kn.unassigned'))}
      {projects.length > 0 && <p className="kv-label-small">{t('kn.byProject')}</p>}
      {projects.map((project) =>
        entry(project.id, <ColorSwatch color={project.color} />, project.name, projectKnowledgeCountLabel(t, project)),
      )}
    </aside>
  )
}
