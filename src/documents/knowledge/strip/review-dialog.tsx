import { useState } from 'react'
import { extendedApi } from '@/core/api/extended'
import type { KnowledgeItem } from '@/core/api/knowledge/knowledge'
import { useTranslate } from '@/core/i18n'
import { isMajorRewrite, majorRewriteConfirmText } from '@/core/rules/knowledge/knowledge'
import { isMajorRewriteUnconfirmed } from '@/core/rules/knowledge/knowledge-errors'
import { refreshTodoBadges } from '@/core/stores/badges'
import { errorCode } from '@/core/transport/api-error'
import { Button } from '@/ui/button'
import { VersionDiffView } from '@/ui/diff/diff-views'
import { FieldError } from '@/ui/forms/form-field'
import { TextArea } from '@/ui/forms/input'
import { ModalDialog } from '@/ui/layers/modal-dialog'
import { RewriteAlert, TextBox, useKnowledgeAction, useKnowledgeItem } from '../parts'

const normalizeKnowledgeText = (text = '') =>
  text
    .split('\n')
    .map((line) => line.trimEnd())
    .filter(Boolean)
    .join('\n')

interface ReviewDialogProps {
  item: KnowledgeItem
  publishedId?: string
  onClose(): void
  onDone(text: string): void
}

/** A reviewer's own proposal, right after it was made. */
export function KnowledgeReviewDialog({
  item: { id, title, version },
  publishedId,
  onClose,
  onDone,
}: ReviewDialogProps) {
  const t = useTranslate()
  const { item: candidate, error: candidateError } = useKnowledgeItem(id)
  const { item: published, error: publishedError } = useKnowledgeItem(publishedId)
  const { busy, held, error: sendError, run } = useKnowledgeAction()
  const [reason, setReason] = useState<string | null>(null)
  const [confirming, setConfirming] = useState(false)
  const isReady = candidate && (!publishedId || published)
  const error = sendError ?? candidateError ?? publishedError

  const send = (request: () => Promise<unknown>, doneText: string) =>
    run(
      async () => {
        try {
          await request()
          return true
        } catch (failure) {
          if (!isMajorRewriteUnconfirmed(errorCode(failure))) throw failure
          setConfirming(true)
          return false
        } finally {
          refreshTodoBadges()
        }
      },
      (decided) => decided && onDone(doneText),
    )

  function approve() {
    if (!confirming && candidate && isMajorRewrite(candidate)) return setConfirming(true)
    void send(
      () => extendedApi.approveKnowledge(id, { confirmMajorRewrite: confirming }),
      t('docPerm.reviewedPublished', { v: version }),
    )
  }

  function reject() {
    if (reason === null) return setReason('')
    void send(() => extendedApi.rejectKnowledge(id, reason.trim()), t('kn.done.rejected', { title }))
  }

  const footer = (
    <>
      <Button variant="ghost" onClick={onClose}>
        {t('docPerm.reviewLater')}
      </Button>
      <Button disabled={busy || reason?.trim() === ''} onClick={reject}>
        {t('kn.act.reject')}
      </Button>
      <Button
        variant={confirming ? 'danger' : 'primary'}
        disabled={busy || !isReady || reason !== null}
        onClick={approve}
      >
        {t(confirming ? 'kn.rewrite.confirm' : 'docPerm.approvePublish')}
      </Button>
    </>
  )

  return (
    <ModalDialog
      title={t('docPerm.reviewNowTitle', { v: version })}
      subtitle={t(publishedId ? 'docPerm.reviewNowHint' : 'docPerm.reviewNowHintFirst')}
      width={640}
      held={held}
      footer={footer}
      onClose={onClose}
    >
      {candidate && <RewriteAlert item={candidate} />}
      <TextBox>
        {isReady && published ? (
          <VersionDiffView
            before={normalizeKnowledgeText(published.content)}
            after={normalizeKnowledgeText(candidate.content)}
          />
        ) : (
          (isReady && candidate.content) || '…'
        )}
      </TextBox>
      {reason !== null && (
        <TextArea
          autoFocus
          aria-label={t('kn.act.rejectPrompt')}
          placeholder={t('kn.act.rejectPrompt')}
          maxLength={500}
          value={reason}
          onChange={(event) => setReason(event.target.value)}
        />
      )}
      {confirming && <FieldError>{majorRewriteConfirmText(t, candidate?.supersedes)}</FieldError>}
      {error && <FieldError>{error}</FieldError>}
    </ModalDialog>
  )
}
