import type { ProjectRow } from '@/core/api/work/projects'
import { progressPercent } from '@/core/format/numbers'
import { useTranslate } from '@/core/i18n'
import { useKovraNav } from '@/core/navigation/nav'
import { PeopleStack } from '@/ui/avatars/person-avatar'
import { Badge } from '@/ui/badge'
import { ColorSwatch } from '@/ui/color-swatch'
import { ProgressBar } from '@/ui/progress-bar'

export function ProjectCard({ card }: { card: ProjectRow }) {
  const t = useTranslate()
  const { project, workCounts, members, memberCount } = card
  const percent = progressPercent(card.progress)
  const open = () => useKovraNav.getState().go({ name: 'project', projectId: project.id, tab: 'overview' })
  return (
    <button type="button" className="kv-project" onClick={open}>
      <span>
        <ColorSwatch color={project.color} />
        <b className="kv-cut">{project.name}</b>
        <Badge tone="blue">{t('dash.statusActive')}</Badge>
      </span>
      {project.description && <span className="kv-row-meta kv-cut block">{project.description}</span>}
      {percent === null ? (
        <span className="kv-row-meta">{t('dash.progressUnset')}</span>
      ) : (
        <span className="tabular-nums">
          <ProgressBar percent={percent} />
          {percent}%
        </span>
      )}
      <span className="kv-row-meta flex-wrap">
        {t('dash.projectWork', { doing: workCounts.doing, done: workCounts.done })}
        {members.length > 0 && (
          <span className="kv-project-members">
            {t('dash.projectMembers')}
            <PeopleStack people={members} total={memberCount} size={30} />
          </span>
        )}
      </span>
    </button>
  )
}
