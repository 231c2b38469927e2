// The cards that other features put into a message. Where nobody draws one, the message at least says what it holds.
import type { ReactNode } from 'react'
import { HOSTED_CARD_FIELDS, type Message } from '@/core/chat/message'
import { useTranslate } from '@/core/i18n'
import { Slot } from '@/core/registry'
import { useCredentialHandoff } from '@/core/stores/credential-handoff'
import { IconPaperclip } from '@/ui/icons'
import { LoadFailed } from '@/ui/states'

interface CardProps {
  id: string
  messageId: string
}

const CARDS: Record<(typeof HOSTED_CARD_FIELDS)[number], (props: CardProps) => ReactNode> = {
  approvalId: ApprovalCard,
  learnedSkillVersionId: WorkMethodCard,
  handoffRequestId: HandoffRequestCard,
}

export function HostedCards({ msg }: { msg: Message }) {
  return HOSTED_CARD_FIELDS.map((field) => {
    const [Card, id] = [CARDS[field], msg[field]]
    return id && <Card key={field} id={id} messageId={msg.id} />
  })
}

const CardName = ({ name }: { name: string }) => (
  <p className="kv-row-meta flex items-center gap-1">
    <IconPaperclip size={14} />
    {name}
  </p>
)

function ApprovalCard({ id, messageId }: CardProps) {
  const t = useTranslate()
  return <Slot name="ApprovalCard" props={{ approvalId: id, messageId }} fallback={<CardName name={t('ap.title')} />} />
}

function WorkMethodCard({ id }: CardProps) {
  const t = useTranslate()
  return <Slot name="WorkMethodCard" props={{ versionId: id }} fallback={<CardName name={t('wm.page.title')} />} />
}

function HandoffRequestCard({ id }: CardProps) {
  const t = useTranslate()
  const { card, gone, error, onChanged } = useCredentialHandoff(id)
  const name = <CardName name={t('handoff.dialogTitle')} />
  if (gone) return null
  if (!card) return error ? <LoadFailed error={error} onRetry={onChanged} /> : name
  return <Slot name="HandoffCard" props={{ card, onChanged }} fallback={name} />
}
