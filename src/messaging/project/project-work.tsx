import { useState } from 'react'
import type { ProjectOverview } from '@/core/api/work/projects'
import type { WorkRow } from '@/core/api/work/work-items'
import { useRelativeTime } from '@/core/format/use-time'
import { useTranslate } from '@/core/i18n'
import { openBoardCard } from '@/core/navigation/openers'
import { Slot } from '@/core/registry'
import { isOpenWork } from '@/core/rules/work/work-items'
import { PersonAvatar } from '@/ui/avatars/person-avatar'
import { Button } from '@/ui/button'
import { IconCube, IconPlus } from '@/ui/icons'
import { EmptyState } from '@/ui/states'
import { WorkRowStatusBadge } from '@/ui/work-status-badge'

export const openWork = ({ work }: ProjectOverview) => work.filter(isOpenWork)

export function ProjectWork({ overview, onChanged }: { overview: ProjectOverview; onChanged(): void }) {
  const t = useTranslate()
  const [creating, setCreating] = useState(false)
  const rows = openWork(overview)

  function onClose() {
    setCreating(false)
    onChanged()
  }

  return (
    <>
      <Button icon={<IconPlus />} onClick={() => setCreating(true)}>
        {t('chatp.newWork')}
      </Button>
      {rows.length === 0 && <EmptyState icon={<IconCube />}>{t('proj.workEmpty')}</EmptyState>}
      {rows.map((row) => (
        <WorkCard key={row.cardId} row={row} />
      ))}
      {creating && (
        <Slot
          name="AssignWorkDialog"
          props={{ boardId: overview.boards[0]?.id, projectId: overview.project.id, onClose }}
        />
      )}
    </>
  )
}

function WorkCard({ row }: { row: WorkRow }) {
  const t = useTranslate()
  const ago = useRelativeTime()
  return (
    <button type="button" className="kv-card kv-work" onClick={() => openBoardCard(row.boardId, row.cardId)}>
      <span className="line-clamp-2">{row.title}</span>
      <span className="kv-work-foot">
        {row.assignee && (
          <span className="flex" aria-hidden>
            <PersonAvatar person={row.assignee} size={22} showStatus={false} />
          </span>
        )}
        <span className="kv-cut">{row.assignee?.name ?? t('dash.unassigned')}</span>·
        <time dateTime={row.updatedAt}>{ago(row.updatedAt)}</time>
        <WorkRowStatusBadge row={row} compact />
      </span>
    </button>
  )
}
