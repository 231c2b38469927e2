import type { ReactNode } from 'react'
import { extendedApi } from '@/core/api/extended'
import type { KnowledgeItem, KnowledgeScope } from '@/core/api/knowledge/knowledge'
import { knowledgeErrorMessage } from '@/core/format/failures'
import { translate, useTranslate } from '@/core/i18n'
import { useResource } from '@/core/resource'
import { knowledgeScopeLabel, majorRewriteNote } from '@/core/rules/knowledge/knowledge'
import { Badge } from '@/ui/badge'
import { Button } from '@/ui/button'
import { FieldError } from '@/ui/forms/form-field'
import { InfoNote } from '@/ui/info-note'
import { ModalDialog, type ModalDialogProps } from '@/ui/layers/modal-dialog'
import { useRequest } from '@/ui/use-request'
import './knowledge.css'

export const MAX_CONTENT_LENGTH = 100_000

export const describeKnowledgeError = (error: unknown) => knowledgeErrorMessage(translate, error)
export const useKnowledgeAction = () => useRequest(describeKnowledgeError)

/** One version with its text, which never changes. */
export function useKnowledgeItem(id: string | null | undefined) {
  const load = (id: string) =>
    extendedApi.knowledgeItem(id).catch((error) => Promise.reject(new Error(describeKnowledgeError(error))))
  const { data, error } = useResource(id ? `knowledge-item:${id}` : null, () => load(id ?? ''), {
    refreshOnHello: false,
  })
  return { item: data?.item, error }
}

export interface Notice {
  tone: 'ok' | 'error'
  text: string
}

export function NoticeLine({ notice }: { notice: Notice | null }) {
  if (!notice) return null
  return notice.tone === 'error' ? (
    <FieldError>{notice.text}</FieldError>
  ) : (
    <InfoNote role="status">{notice.text}</InfoNote>
  )
}

export function ScopeBadge({ scope }: { scope: KnowledgeScope }) {
  const t = useTranslate()
  return <Badge tone={scope.type === 'company' ? 'gray' : 'purple'}>{knowledgeScopeLabel(t, scope)}</Badge>
}

export function RewriteAlert({ item }: { item: Pick<KnowledgeItem, 'status' | 'supersedes'> }) {
  const t = useTranslate()
  const note = majorRewriteNote(t, item)
  return note && <InfoNote tone="alarm" role="alert">{`${t('kn.rewrite.badge')} · ${note}`}</InfoNote>
}

/** Scrolls beyond this share of the window's height, also by keyboard. A plain text keeps its line breaks. */
export function TextBox({ vh = 40, children }: { vh?: number; children: ReactNode }) {
  return (
    <div
      className="kv-text-box"
      // biome-ignore lint/a11y/noNoninteractiveTabindex: it scrolls
      tabIndex={0}
      data-plain={typeof children === 'string' || undefined}
      style={{ maxHeight: `${vh}dvh` }}
    >
      {children}
    </div>
  )
}

interface SubmitDialogProps<Answer> extends ModalDialogProps {
  submitLabel: string
  /** While the request runs. */
  busyLabel?: string
  canSubmit?: boolean
  /** What the dialog could not load. */
  loadError?: string | null
  onSubmit(): Promise<Answer>
  /** Not called once the dialog has been left. */
  onDone(answer: Answer): void
}

/** A dialog with one thing to send, which stays open when that fails. */
export function SubmitDialog<Answer>(props: SubmitDialogProps<Answer>) {
  const { submitLabel, busyLabel = submitLabel, canSubmit = true, loadError, onSubmit, onDone, ...dialog } = props
  const t = useTranslate()
  const { busy, held, error: sendError, run } = useKnowledgeAction()
  const error = sendError ?? loadError
  const footer = (
    <>
      <Button disabled={held} onClick={dialog.onClose}>
        {t('kn.dialog.cancel')}
      </Button>
      <Button variant="primary" busy={busy} disabled={!canSubmit} onClick={() => run(onSubmit, onDone)}>
        {busy ? busyLabel : submitLabel}
      </Button>
    </>
  )
  return (
    <ModalDialog {...dialog} held={held} footer={footer}>
      {dialog.children}
      {error && <FieldError>{error}</FieldError>}
    </ModalDialog>
  )
}
