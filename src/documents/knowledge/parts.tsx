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

interface SubmitDialogProps extends ModalDialogProps {
  submitLabel: string
  canSubmit?: boolean
  busy: boolean
  error?: string | null
  onSubmit(): void
}

/** A dialog with one thing to send, which stays open when that fails. */
export function SubmitDialog({
  submitLabel,
  canSubmit = true,
  busy,
  error,
  onSubmit,
  children,
  ...dialog
}: SubmitDialogProps) {
  const t = useTranslate()
  const footer = (
    <>
      <Button disabled={dialog.held} onClick={dialog.onClose}>
        {t('kn.dialog.cancel')}
      </Button>
      <Button variant="primary" busy={busy} disabled={!canSubmit} onClick={onSubmit}>
        {submitLabel}
      </Button>
    </>
  )
  return (
    <ModalDialog {...dialog} footer={footer}>
      {children}
      {error && <FieldError>{error}</FieldError>}
    </ModalDialog>
  )
}
