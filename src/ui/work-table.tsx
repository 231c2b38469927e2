import type { MouseEvent } from 'react'
import type { Person } from '@/core/api/company/participants'
import type { WorkRow } from '@/core/api/work/work-items'
import { useRelativeTime } from '@/core/format/use-time'
import { useTranslate } from '@/core/i18n'
import { openBoardCard, openEmployee } from '@/core/navigation/openers'
import { PersonMiniAvatar } from './avatars/person-avatar'
import { ColorSwatch } from './color-swatch'
import { IconBriefcase } from './icons'
import { EmptyState } from './states'
import { WorkRowStatusBadge } from './work-status-badge'

interface WorkTableProps {
  rows: readonly WorkRow[]
  empty: string
  showProject?: boolean
}

export function WorkTable({ rows, empty, showProject = true }: WorkTableProps) {
  const t = useTranslate()
  const ago = useRelativeTime()
  if (rows.length === 0) return <EmptyState icon={<IconBriefcase />}>{empty}</EmptyState>

  return (
    <div className="kv-work-table">
      <table className="kv-table">
        <thead>
          <tr>
            <th>{t('dash.colWork')}</th>
            <th>{t('dash.colAssignee')}</th>
            <th>{t('dash.colStatus')}</th>
            <th className="kv-num">{t('dash.colUpdated')}</th>
          </tr>
        </thead>
        <tbody>
          {rows.map((row) => (
            // The keyboard's way in is the title's button, whose click rises to the row.
            <tr key={row.cardId} tabIndex={-1} onClick={() => openBoardCard(row.boardId, row.cardId)}>
              <td>
                <WorkTitle row={row} project={showProject ? row.project : null} />
              </td>
              <td>
                {row.assignee ? (
                  <Assignee person={row.assignee} />
                ) : (
                  <span className="kv-none">{t('dash.unassigned')}</span>
                )}
              </td>
              <td>
                <WorkRowStatusBadge row={row} />
              </td>
              <td className="kv-num kv-none">{ago(row.updatedAt)}</td>
            </tr>
          ))}
        </tbody>
      </table>
    </div>
  )
}

function WorkTitle({ row, project }: { row: WorkRow; project: WorkRow['project'] }) {
  return (
    <button type="button" className="kv-work-title" title={row.title}>
      <span className="kv-cut">{row.title}</span>
      <small className="kv-cut">
        {project && <ColorSwatch color={project.color} size={8} />}
        {project && `${project.name} · `}
        {row.boardTitle}
      </small>
    </button>
  )
}

function Assignee({ person }: { person: Person }) {
  const hasPage = person.kind === 'agent'
  function open(event: MouseEvent) {
    event.stopPropagation()
    openEmployee(person.id)
  }
  return (
    <button
      type="button"
      className="kv-who"
      aria-label={person.name}
      {...(hasPage ? { onClick: open } : { tabIndex: -1 })}
    >
      <PersonMiniAvatar person={person} size={28} />
      <span className="kv-cut">{person.name}</span>
    </button>
  )
}
