import type { WorkItemStatus, WorkStatus } from '@/core/api/work/work-items'
import { useTranslate } from '@/core/i18n'
import { WORK_ITEM_STATUS_TONES, workItemStatusKey, workRowStatus } from '@/core/rules/work/work-items'
import { Badge } from './badge'

interface WorkRowStatusBadgeProps {
  row: { status: WorkStatus; workItemStatus?: WorkItemStatus | null }
  compact?: boolean
}

/** The board's status, unless the work item behind the row has something more urgent to say. */
export function WorkRowStatusBadge({ row, compact }: WorkRowStatusBadgeProps) {
  const t = useTranslate()
  const { tone, key } = workRowStatus(row)
  return (
    <Badge tone={tone} compact={compact}>
      {t(key)}
    </Badge>
  )
}

export const WorkStatusBadge = ({ status }: { status: WorkStatus }) => <WorkRowStatusBadge row={{ status }} />

export function WorkItemStatusBadge({ status }: { status: WorkItemStatus }) {
  const t = useTranslate()
  return (
    <Badge dot tone={WORK_ITEM_STATUS_TONES[status]}>
      {t(workItemStatusKey(status))}
    </Badge>
  )
}
