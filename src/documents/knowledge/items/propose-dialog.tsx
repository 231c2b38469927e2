import { useState } from 'react'
import type { Titled } from '@/core/api/common'
import { extendedApi } from '@/core/api/extended'
import type { AssetKind, KnowledgeProposal } from '@/core/api/knowledge/knowledge'
import { useTranslate } from '@/core/i18n'
import { useResource } from '@/core/resource'
import { KNOWLEDGE_LABELS } from '@/core/rules/knowledge/assets'
import { FormField } from '@/ui/forms/form-field'
import { Select } from '@/ui/forms/select'
import { SubmitDialog } from '../parts'
import { proposalText } from '../texts'
import { ScopeField, useScopeChoice } from './scope-field'

export type ProposalTarget = Titled & { projectId: string | null }

interface ProposeDialogProps {
  target: ProposalTarget
  onClose(): void
  onDone(text: string, answer: KnowledgeProposal): void
}

export function ProposeKnowledgeDialog({ target: { id, title, projectId }, onClose, onDone }: ProposeDialogProps) {
  const t = useTranslate()
  const { data: state, loading } = useResource(`doc-knowledge:${id}`, () => extendedApi.documentKnowledgeState(id), {
    refreshOnHello: false,
  })
  const choice = useScopeChoice(loading ? null : (projectId ?? state?.projectId), state?.defaults.scope)
  const [chosenKind, setKind] = useState<AssetKind | null>(null)
  const defaultKind = state?.defaults.assetKind ?? 'knowledge'
  const kind = chosenKind ?? defaultKind

  async function submit() {
    const answer = await extendedApi.proposeKnowledge({ type: 'document', id }, choice.scope, projectId)
    // The proposal stands either way, and its reviewer can set the kind.
    if (!answer.deduplicated && kind !== defaultKind)
      await extendedApi.labelKnowledge(answer.item.id, kind).catch(() => {})
    return answer
  }

  return (
    <SubmitDialog
      title={t('kn.dialog.title')}
      subtitle={t('kn.dialog.doc', { title: title || '—' })}
      width={560}
      submitLabel={t('kn.dialog.submit')}
      busyLabel={t('kn.promoting')}
      loadError={choice.error}
      onSubmit={submit}
      onDone={(answer) => onDone(proposalText(t, answer), answer)}
      onClose={onClose}
    >
      <ScopeField choice={choice} projectHint={t('kn.dialog.scopeDefaultProjectDoc')} />
      <FormField label={t('kn.dialog.kind')}>
        <Select
          value={kind}
          options={KNOWLEDGE_LABELS.map((value) => ({ value, label: t(`as.kind.${value}`) }))}
          onValueChange={setKind}
        />
      </FormField>
      <p className="kv-hint">{t('kn.dialog.scopeHint')}</p>
    </SubmitDialog>
  )
}
