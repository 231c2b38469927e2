import { useState } from 'react'
import { extendedApi } from '@/core/api/extended'
import type { KnowledgeProposal } from '@/core/api/knowledge/knowledge'
import { useTranslate } from '@/core/i18n'
import { TextArea } from '@/ui/forms/input'
import { MAX_CONTENT_LENGTH, SubmitDialog, useKnowledgeItem } from '../parts'

interface ReviseDialogProps {
  published: { id: string; version: number }
  onClose(): void
  onDone(text: string, answer: KnowledgeProposal): void
}

export function KnowledgeReviseDialog({ published, onClose, onDone }: ReviseDialogProps) {
  const t = useTranslate()
  const { item, error: loadError } = useKnowledgeItem(published.id)
  const [typed, setTyped] = useState<string | null>(null)
  const text = typed ?? item?.content ?? ''
  const isChanged = text.trim() !== '' && text !== item?.content

  return (
    <SubmitDialog
      title={t('docPerm.reviseTitle')}
      subtitle={t('docPerm.reviseHint', { v: published.version })}
      width={1200}
      submitLabel={t('docPerm.reviseSubmit')}
      canSubmit={isChanged}
      loadError={loadError}
      onSubmit={() => extendedApi.reviseKnowledge(published.id, text)}
      onDone={(answer) =>
        onDone(t(answer.deduplicated ? 'docPerm.reviseSame' : 'docPerm.revised', { v: answer.item.version }), answer)
      }
      onClose={onClose}
    >
      <TextArea
        className="kv-source-text"
        aria-label={t('kn.dialog.content')}
        value={text}
        maxLength={MAX_CONTENT_LENGTH}
        disabled={!item}
        onChange={(event) => setTyped(event.target.value)}
      />
    </SubmitDialog>
  )
}
