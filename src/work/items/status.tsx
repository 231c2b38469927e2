import type { WorkItemDetail, WorkItemStatus } from '@/core/api/work/work-items'
import { useTranslate } from '@/core/i18n'
import { runFailureKindKey, WORK_ITEM_STATUS_TONES, workItemStatusKey } from '@/core/rules/work/work-items'
import { Badge } from '@/ui/badge'

export function WorkItemStatusBadge({ status }: { status: WorkItemStatus }) {
  const t = useTranslate()
  return (
    <Badge dot tone={WORK_ITEM_STATUS_TONES[status]}>
      {t(workItemStatusKey(status))}
    </Badge>
  )
}

export function RunFailureNotice({ failure }: { failure: WorkItemDetail['runFailure'] }) {
  const t = useTranslate()
  const key = runFailureKindKey(failure?.kind)
  if (!key) return null
  return (
    <div role="note" className="kv-note kv-note-alarm">
      <b>{t('wi.runFailure.title')}</b>
      <p>{t(key)}</p>
      <small>{t('wi.runFailure.how')}</small>
    </div>
  )
}
