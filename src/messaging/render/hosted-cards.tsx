// The cards that other features put into a message. Where nobody draws one, the message at least says what it holds.
import { credentialHandoffsApi } from '@/core/api/inbox/credential-handoffs'
import type { Message } from '@/core/chat/message'
import { useTranslate } from '@/core/i18n'
import { hasSlot, Slot } from '@/core/registry'
import { useResource } from '@/core/resource'
import { errorStatus } from '@/core/transport/api-error'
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

/** A request that is gone, or isn't this person's to see, has no card. */
async function loadHandoff(id: string) {
  try {
    return await credentialHandoffsApi.handoffCard(id)
  } catch (error) {
    if (errorStatus(error) === 403 || errorStatus(error) === 404) return { card: null }
    throw error
  }
}

function HandoffRequestCard({ id }: { id: string }) {
  const t = useTranslate()
  const { data, error, reload } = useResource(hasSlot('HandoffCard') ? `handoff:${id}` : null, () => loadHandoff(id))
  const name = <CardName name={t('handoff.dialogTitle')} />
  if (!data) return error ? <LoadFailed error={error} onRetry={reload} /> : name
  return data.card && <Slot name="HandoffCard" props={{ card: data.card, onChanged: reload }} fallback={name} />
}
