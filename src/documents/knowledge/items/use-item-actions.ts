import { useState } from 'react'
import { extendedApi } from '@/core/api/extended'
import type { KnowledgeItem } from '@/core/api/knowledge/knowledge'
import { failureText } from '@/core/format/failures'
import { useTranslate } from '@/core/i18n'
import { revertConfirmText } from '@/core/rules/knowledge/knowledge'
import {
  isDocumentUnsubmitted,
  isMajorRewriteUnconfirmed,
  knowledgeErrorKey,
  revertErrorKey,
} from '@/core/rules/knowledge/knowledge-errors'
import { refreshTodoBadges } from '@/core/stores/badges'
import { errorCode } from '@/core/transport/api-error'
import type { AskTextOptions } from '@/ui/layers/ask-text-queue'
import { askConfirmation, askText } from '@/ui/layers/prompts'
import { useRequest } from '@/ui/use-request'
import type { Notice } from '../parts'

export interface ItemCardProps {
  item: KnowledgeItem
  focused?: boolean
  onChanged(): Promise<void>
  onNotice(notice: Notice): void
}

export function useItemActions({ item, onChanged, onNotice }: ItemCardProps) {
  const t = useTranslate()
  const { busy, run } = useRequest()
  const [documentRefusal, setDocumentRefusal] = useState<string | null>(null)
  const [confirming, setConfirming] = useState(false)
  const [typedReason, setTypedReason] = useState('')
  const { id, title } = item

  /** What was typed for an action that failed is offered again. */
  async function askReason(question: AskTextOptions) {
    const reason = await askText({ ...question, multiline: true, defaultValue: typedReason })
    setTypedReason(reason ?? '')
    return reason?.trim() ?? null
  }

  /** `action` answers with the text that says it is done. */
  const perform = (action: () => Promise<string>, errorKeyOf: (code: unknown) => string | null = knowledgeErrorKey) =>
    run(async () => {
      setDocumentRefusal(null)
      try {
        onNotice({ tone: 'ok', text: await action() })
        setTypedReason('')
        await onChanged()
      } catch (error) {
        const text = failureText(t, error, errorKeyOf)
        onNotice({ tone: 'error', text })
        if (isDocumentUnsubmitted(errorCode(error)) && item.source.type === 'document') setDocumentRefusal(text)
        if (isMajorRewriteUnconfirmed(errorCode(error))) {
          setConfirming(true)
          onChanged()
        }
      }
      refreshTodoBadges()
    })

  const retireFor = (reason?: string) =>
    perform(async () => {
      const { upstreamDeleted } = await extendedApi.retireKnowledge(id, reason || undefined)
      return t(upstreamDeleted ? 'kn.done.retired' : 'kn.done.retiredKept', { title })
    })

  return {
    busy,
    documentRefusal,
    confirming,
    setConfirming,

    approve(confirmMajorRewrite: boolean) {
      setConfirming(false)
      return perform(() =>
        extendedApi.approveKnowledge(id, { confirmMajorRewrite }).then(() => t('kn.done.approved', { title })),
      )
    },

    verify: () => perform(() => extendedApi.verifyKnowledge(id).then(() => t('kn.done.verified', { title }))),

    async reject() {
      const reason = await askReason({
        title: t('kn.act.rejectTitle'),
        message: t('kn.act.rejectPrompt'),
        confirmLabel: t('kn.act.reject'),
        required: true,
      })
      if (reason)
        await perform(() => extendedApi.rejectKnowledge(id, reason).then(() => t('kn.done.rejected', { title })))
    },

    async retire() {
      const reason = await askReason({
        title: t('kn.act.retireTitle'),
        message: t('kn.act.retirePrompt'),
        confirmLabel: t('kn.act.retire'),
      })
      if (reason !== null) await retireFor(reason)
    },

    async abandon() {
      const question = { message: t('kn.act.abandonConfirm'), confirmLabel: t('kn.act.abandon'), destructive: true }
      if (await askConfirmation(question)) await retireFor()
    },

    async revert() {
      const message = revertConfirmText(t, item)
      if (message === null) return
      const reason = await askReason({
        title: t('kn.revert.title'),
        message,
        placeholder: t('kn.revert.reason'),
        confirmLabel: t('kn.revert.action'),
      })
      if (reason === null) return
      await perform(async () => {
        const { item: next, restored } = await extendedApi.revertKnowledge(id, reason)
        return t('kn.revert.done', { title: next.title, to: restored.version, version: next.version })
      }, revertErrorKey)
    },

    createDocument: () =>
      perform(async () => {
        const trial = await extendedApi.bindKnowledgeDocument(id, { dryRun: true })
        if (trial.dryRun && !trial.sameAsPublished) throw new Error(t('kn.doc.cannotKeep'))
        await extendedApi.bindKnowledgeDocument(id, {})
        return t('kn.doc.created', { title })
      }),
  }
}
