// The cards that other features put into a message. Where nobody draws one, the message at least says what it holds.
import type { Message } from '@/core/chat/message'
import { useTranslate } from '@/core/i18n'
import { Slot } from '@/core/registry'
import { useHandoff } from '@/core/stores/handoff'
import { IconPaperclip } from '@/ui/icons'
import { LoadFailed } from '@/ui/states'

export function HostedCards({ msg: { id, approvalId, learnedSkillVersionId, handoffRequestId } }: { msg: Message }) {
  const t = useTranslate()
  return (
    <>
      {approvalId && (
        <Slot name="ApprovalCard" props={{ approvalId, messageId: id }} fallback={<CardName name={t('ap.title')} />} />
      )}
      {learnedSkillVersionId && (
        <Slot
          name="WorkMethodCard"
          props={{ versionId: learnedSkillVersionId }}
          fallback={<CardName name={t('wm.page.title')} />}
        />
      )}
      {handoffRequestId && <HandoffRequestCard id={handoffRequestId} />}
    </>
  )
}

const CardName = ({ name }: { name: string }) => (
  <p className="kv-row-meta flex items-center gap-1">
    <IconPaperclip size={14} />
    {name}
  </p>
)

function HandoffRequestCard({ id }: { id: string }) {
  const t = useTranslate()
  const { card, gone, error, onChanged } = useHandoff(id)
  const name = <CardName name={t('handoff.dialogTitle')} />
  if (gone) return null
  if (!card) return error ? <LoadFailed error={error} onRetry={onChanged} /> : name
  return <Slot name="HandoffCard" props={{ card, onChanged }} fallback={name} />
}
