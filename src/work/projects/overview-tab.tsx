import type { ProjectOverview } from '@/core/api/work/projects'
import { formatOneDecimal } from '@/core/format/numbers'
import { formatClock, formatDate } from '@/core/format/time'
import { useLocaleCode, useTranslate } from '@/core/i18n'
import { isOpenWork } from '@/core/rules/work/work-items'
import { ActivityFeed } from '@/ui/activity-feed'
import { Card, CardHead, StatTile } from '@/ui/card'
import { DocumentList } from '@/ui/document-list'
import { IconBriefcase, IconCalendar, IconCheckCircle, IconClock, IconRobot } from '@/ui/icons'
import { WorkTable } from '@/ui/work-table'
import { ProjectMemberTiles } from './members-card'

export function ProjectOverviewTab({ data, onShowTab }: { data: ProjectOverview; onShowTab(tab: string): void }) {
  const t = useTranslate()
  const { workCounts, aiContribution: ai } = data.stats
  const viewAll = (tab: string) => ({ label: t('common.viewAll'), onClick: () => onShowTab(tab) })
  return (
    <div className="kv-beside">
      <div>
        <div className="kv-stats">
          <StatTile tone="blue" icon={<IconBriefcase />} label={t('proj.statDoing')} value={workCounts.doing} />
          <StatTile tone="amber" icon={<IconClock />} label={t('proj.statTodo')} value={workCounts.todo} />
          <StatTile tone="green" icon={<IconCheckCircle />} label={t('proj.statDone')} value={workCounts.done} />
          <StatTile
            tone="purple"
            icon={<IconRobot />}
            label={t('proj.statAi')}
            value={formatOneDecimal(ai?.activeHours)}
            unit={ai ? t('dash.statAiUnit') : undefined}
            foot={ai ? t('proj.statAiFoot', { runs: ai.completedRuns }) : t('proj.statAiNone')}
          />
        </div>
        <ProjectMemberTiles members={data.members} />
        <Card>
          <CardHead title={t('proj.keyWork')} action={viewAll('work')} />
          <WorkTable rows={data.work.filter(isOpenWork).slice(0, 6)} showProject={false} empty={t('proj.workEmpty')} />
        </Card>
        <Card>
          <CardHead title={t('proj.knowledge')} action={viewAll('documents')} />
          <DocumentList docs={data.documents.slice(0, 5)} showProject={false} empty={t('proj.docsEmpty')} />
        </Card>
        <ProjectEventsCard events={data.events} />
      </div>
      <aside>
        <Card>
          <CardHead title={t('proj.activity')} />
          <ActivityFeed items={data.activity} initial={6} empty={t('proj.activityEmpty')} />
        </Card>
      </aside>
    </div>
  )
}

function ProjectEventsCard({ events }: Pick<ProjectOverview, 'events'>) {
  const t = useTranslate()
  const locale = useLocaleCode()
  return (
    <Card>
      <CardHead icon={<IconCalendar />} title={t('proj.events')} />
      {events.length === 0 && <p className="kv-none">{t('proj.eventsEmpty')}</p>}
      {events.map(({ id, title, startAt, allDay, assignee }) => (
        <div key={id} className="py-1">
          <span className="kv-row-title kv-cut">{title}</span>
          <span className="kv-row-meta">
            {formatDate(startAt, locale)} {allDay ? t('proj.allDay') : formatClock(startAt, locale)}
            {assignee && ` · ${assignee.name}`}
          </span>
        </div>
      ))}
    </Card>
  )
}
