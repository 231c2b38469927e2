import type { KnowledgeItem, Supersedes } from '@/core/api/knowledge/knowledge'
import { useTranslate } from '@/core/i18n'
import { majorRewriteConfirmText } from '@/core/rules/knowledge/knowledge'
import { Button } from '@/ui/button'
import { TextDiffView } from '@/ui/diff/diff-views'
import { FieldError } from '@/ui/forms/form-field'
import { ModalDialog } from '@/ui/layers/modal-dialog'
import { Skeleton } from '@/ui/states'
import { TextBox, useKnowledgeItem } from '../parts'

export function MajorRewriteConfirmDialog({
  supersedes,
  onConfirm,
  onClose,
}: {
  supersedes: Supersedes | null
  onConfirm(): void
  onClose(): void
}) {
  const t = useTranslate()
  const footer = (
    <>
      <Button autoFocus onClick={onClose}>
        {t('kn.rewrite.cancel')}
      </Button>
      <Button variant="danger" onClick={onConfirm}>
        {t('kn.rewrite.confirm')}
      </Button>
    </>
  )
  return (
    <ModalDialog title={t('kn.rewrite.confirmTitle')} footer={footer} onClose={onClose}>
      <p>{majorRewriteConfirmText(t, supersedes)}</p>
    </ModalDialog>
  )
}

export function RewriteCompare({ item }: { item: KnowledgeItem }) {
  const t = useTranslate()
  const present = useKnowledgeItem(item.id)
  const supersedes = present.item?.supersedes
  const previousId = supersedes?.diff ? null : supersedes?.itemId
  const previous = useKnowledgeItem(previousId)
  const error = present.error ?? previous.error
  const v = supersedes?.version ?? item.supersedes?.version ?? 0

  if (error) return <FieldError>{error}</FieldError>
  if (!present.item || (previousId && !previous.item)) return <Skeleton rows={2} />
  return supersedes?.diff ? (
    <>
      <p className="kv-hint">{t('kn.rewrite.compareHint', { v })}</p>
      <TextBox vh={60}>
        <TextDiffView diff={supersedes.diff} />
      </TextBox>
    </>
  ) : (
    <>
      <p className="kv-hint">{t('kn.rewrite.previous', { v })}</p>
      <TextBox>{previous.item?.content || '—'}</TextBox>
      <p className="kv-hint">{t('kn.rewrite.current')}</p>
      <TextBox>{present.item.content}</TextBox>
    </>
  )
}
