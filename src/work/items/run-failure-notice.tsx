import type { WorkItemDetail } from '@/core/api/work/work-items'
import { useTranslate } from '@/core/i18n'
import { runFailureKindKey } from '@/core/rules/work/work-items'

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
