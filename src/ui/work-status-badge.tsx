import type { WorkItemStatus, WorkStatus } from '@/core/api/work-items'
import { useTranslate } from '@/core/i18n'
import { workRowStatus } from '@/core/rules/work-items'
import { Badge } from './badge'

/** The board's status, unless the work item behind the row has something more urgent to say. */
export function WorkRowStatusBadge({ row }: { row: { status: WorkStatus; workItemStatus?: WorkItemStatus | null } }) {
  const t = useTranslate()
  const { tone, key } = workRowStatus(row)
  return <Badge tone={tone}>{t(key)}</Badge>
}

export const WorkStatusBadge = ({ status }: { status: WorkStatus }) => <WorkRowStatusBadge row={{ status }} />
