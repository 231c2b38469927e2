import { useTranslate } from '@/core/i18n'
import { splitApprovalSummary } from '@/core/rules/inbox/approvals'
import { Fold } from '@/ui/page/fold'
import '../inbox.css'

export function ApprovalSummary({ summary }: { summary: string }) {
  const { plain, detail } = splitApprovalSummary(summary)
  return (
    <>
      {plain && <p className="kv-inbox-text">{plain}</p>}
      {detail && <AllFields detail={detail} />}
    </>
  )
}

export function AllFields({ detail, onOpened }: { detail: string; onOpened?(): void }) {
  const t = useTranslate()
  return (
    <Fold summary={t('ap.allFields')} onToggle={({ currentTarget }) => currentTarget.open && onOpened?.()}>
      <p className="kv-note kv-inbox-fields">{detail}</p>
    </Fold>
  )
}
