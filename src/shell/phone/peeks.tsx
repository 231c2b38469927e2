// A look at a document, a board or an event without leaving the chat.
import { type ReactNode, useRef } from 'react'
import { useBaseTranslate, useTranslate } from '@/core/i18n'
import { Slot } from '@/core/registry'
import { useResource } from '@/core/resource'
import type { Slots } from '@/core/slots'
import { useApp } from '@/core/stores/app'
import { useDocuments } from '@/core/stores/documents'
import { Button } from '@/ui/button'
import { IconDocument } from '@/ui/icons'
import { showWayOut, useEscapeToClose } from '@/ui/layers/escape-stack'
import { useInitialFocus, useReturnFocus } from '@/ui/layers/focus'
import { EmptyState } from '@/ui/states'
import type { Sheet } from './stack'
import { ViewBoundary } from './view-boundary'

interface Peek extends Sheet {
  onClose(): void
}

function useOpenPeek(): Peek | null {
  const t = useTranslate()
  const documentId = useApp((app) => app.openDocumentId)
  const boardId = useApp((app) => app.openBoardId)
  const focusCardId = useApp((app) => app.openBoardCardId)
  const eventId = useApp((app) => app.openCalendarEventId)
  const app = useApp.getState()

  if (documentId) {
    const onClose = app.closeDocumentPeek
    const content = <MobileDocumentViewer documentId={documentId} onClose={onClose} />
    return { key: `doc-${documentId}`, name: t('nav.documents'), content, onClose }
  }
  if (boardId) {
    const onClose = app.closeBoardPeek
    const content = <PeekSlot name="BoardPeek" props={{ boardId, focusCardId, onClose }} />
    return { key: `board-${boardId}`, name: t('nav.work'), content, onClose }
  }
  if (!eventId) return null
  const onClose = app.closeCalendarEventPeek
  const content = <PeekSlot name="EventPeek" props={{ eventId, onClose }} />
  return { key: `calendar-${eventId}`, name: t('nav.calendar'), content, onClose }
}

/** Raises the open peek over its children. */
export function MobilePeeks({ children }: { children: ReactNode }) {
  const peek = useOpenPeek()
  return (
    <>
      <div className="kv-screen" inert={peek !== null}>
        {children}
      </div>
      {peek && <PeekPanel key={peek.key} peek={peek} />}
    </>
  )
}

function PeekPanel({ peek: { name, content, onClose } }: { peek: Peek }) {
  const panel = useRef<HTMLElement>(null)
  useEscapeToClose(() => showWayOut(panel.current) || onClose())
  useReturnFocus()
  useInitialFocus(panel)
  return (
    <section ref={panel} className="kv-screen kv-screen-content kv-screen-peek" aria-label={name} tabIndex={-1}>
      <ViewBoundary name={name} onBack={onClose}>
        {content}
      </ViewBoundary>
    </section>
  )
}

function MobileDocumentViewer({ documentId, onClose }: { documentId: string; onClose(): void }) {
  const t = useBaseTranslate()
  const product = useTranslate()
  const { error, reload } = useResource('documents', useDocuments.getState().load)
  const loaded = useDocuments((documents) => documents.loaded)
  const listed = useDocuments(({ list }) => list.some(({ id }) => id === documentId))

  if (listed) return <PeekSlot name="DocumentEditor" props={{ documentId, variant: 'peek', onClose }} />
  if (loaded)
    return <PeekNotice text={t('mapp.docUnavailable')} hint={t('mapp.docUnavailableBody')} onClose={onClose} />
  if (error) return <PeekNotice text={product('common.loadFailed', { error })} onRetry={reload} onClose={onClose} />
  return <PeekNotice text={t('mapp.openingDoc')} onClose={onClose} />
}

type PeekName = 'DocumentEditor' | 'BoardPeek' | 'EventPeek'

/** A peek covers the whole screen, so it has a way out also while its code loads. */
function PeekSlot<Name extends PeekName>({ name, props }: { name: Name; props: Slots[Name] & { onClose(): void } }) {
  const t = useTranslate()
  const notice = <PeekNotice text={t('common.loading')} onClose={props.onClose} />
  return <Slot name={name} props={props} fallback={notice} />
}

function PeekNotice({
  text,
  hint,
  onRetry,
  onClose,
}: {
  text: string
  hint?: string
  onRetry?(): void
  onClose(): void
}) {
  const t = useBaseTranslate()
  const product = useTranslate()
  const actions = (
    <>
      {onRetry && <Button onClick={() => onRetry()}>{product('common.retry')}</Button>}
      <Button onClick={onClose}>{t('mapp.docUnavailableClose')}</Button>
    </>
  )
  return (
    <EmptyState className="self-center" icon={<IconDocument />} hint={hint} action={actions}>
      <p role="status">{text}</p>
    </EmptyState>
  )
}
