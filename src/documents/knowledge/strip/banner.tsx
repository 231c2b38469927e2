import { useEffect, useState } from 'react'
import { extendedApi } from '@/core/api/extended'
import type { DocumentKnowledgeState, KnowledgeItem, KnowledgeProposal } from '@/core/api/knowledge/knowledge'
import { type Translate, useTranslate } from '@/core/i18n'
import { useResource } from '@/core/resource'
import { dotted } from '@/core/rules/lists'
import { useDocuments } from '@/core/stores/documents'
import { useFeatureFlag } from '@/core/stores/features'
import { usePoll } from '@/core/use-poll'
import { Badge } from '@/ui/badge'
import { Button } from '@/ui/button'
import { useFlash } from '@/ui/use-flash'
import { useDocPermissions } from '../../editor/use-doc-permissions'
import { ProposeKnowledgeDialog } from '../items/propose-dialog'
import { refreshDocumentKnowledgeLabels } from './labels'
import { DocumentPermissionsDialog } from './permissions-dialog'
import { KnowledgeReviewDialog } from './review-dialog'
import { KnowledgeReviseDialog } from './revise-dialog'
import { KnowledgeVersionsDialog } from './versions-dialog'

const KNOWLEDGE_STATE_POLL_MS = 15_000
const KNOWLEDGE_NOTICE_MS = 8000

function statusOf(t: Translate, { published, pending, unsubmitted }: DocumentKnowledgeState) {
  if (unsubmitted && published) return { tone: 'amber', text: t('dk.unsubmitted', { v: published.version }) } as const
  if (unsubmitted && pending)
    return { tone: 'amber', text: t('dk.unsubmittedPending', { v: pending.version }) } as const
  if (pending) return { tone: published ? 'green' : 'blue', text: t('dk.pending', { v: pending.version }) } as const
  if (published) return { tone: 'green', text: t('dk.published', { v: published.version }) } as const
  return { tone: 'gray', text: t('dk.none') } as const
}

export function DocumentKnowledgeBanner({ documentId }: { documentId: string }) {
  return useFeatureFlag('kovra_knowledge_service') && <Strip key={documentId} documentId={documentId} />
}

type OpenDialog = 'permissions' | 'revise' | 'versions' | 'propose' | { review: KnowledgeItem } | null

function Strip({ documentId }: { documentId: string }) {
  const t = useTranslate()
  const title = useDocuments(({ list }) => list.find(({ id }) => id === documentId)?.title ?? '')
  const {
    data: state,
    error,
    reload,
  } = useResource(`doc-knowledge:${documentId}`, () => extendedApi.documentKnowledgeState(documentId), {
    refreshOn: ['doc.changed'],
  })
  const { data: permissions, reload: reloadPermissions } = useDocPermissions(documentId)
  const [dialog, setDialog] = useState<OpenDialog>(null)
  const [notice, setNotice] = useFlash<{ text: string }>(KNOWLEDGE_NOTICE_MS)

  usePoll(true, KNOWLEDGE_STATE_POLL_MS, reload, { whileHidden: true })
  const standing = state && `${state.published?.id}/${state.pending?.id}`
  useEffect(() => {
    if (standing) refreshDocumentKnowledgeLabels()
  }, [standing])

  // It keeps its room while it loads, so that the text doesn't move under the pointer.
  if (!state) return error ? null : <div className="kv-knowledge" />

  const { published, pending, unsubmitted, versions } = state
  const { tone, text } = statusOf(t, state)
  const readOnly = permissions?.canEdit === false
  const isFirst = !published && !pending
  const close = () => setDialog(null)

  function done(text: string, answer?: KnowledgeProposal) {
    const mayReviewNow = answer && !answer.deduplicated && answer.item.canReview && answer.item.status === 'candidate'
    setDialog(mayReviewNow ? { review: answer.item } : null)
    setNotice({ text })
    reload()
    reloadPermissions()
  }

  function opener(name: Extract<OpenDialog, string>, label: string) {
    function open() {
      setDialog(name)
      // Its comparison must be with the text as it stands now.
      if (name === 'versions') reload()
    }
    return (
      <Button size="small" variant={name === 'propose' || name === 'revise' ? 'plain' : 'ghost'} onClick={open}>
        {label}
      </Button>
    )
  }

  return (
    <section className="kv-knowledge" data-unsubmitted={unsubmitted || undefined} aria-label={t('dk.badge')}>
      <Badge compact tone={tone}>
        {t('dk.badge')}
      </Badge>
      <p role="status">{dotted(text, readOnly && t('docPerm.readOnlyShort'), notice?.text)}</p>
      <span className="kv-actions">
        {permissions?.canManage && opener('permissions', t('docPerm.button'))}
        {readOnly && published && opener('revise', t('docPerm.revise'))}
        {versions.length > 0 && opener('versions', t('dk.versions', { n: versions.length }))}
        {!readOnly && (isFirst || unsubmitted) && opener('propose', t(isFirst ? 'dk.propose' : 'dk.proposeNew'))}
      </span>
      {dialog === 'propose' && (
        <ProposeKnowledgeDialog target={{ id: documentId, title, projectId: null }} onClose={close} onDone={done} />
      )}
      {dialog === 'revise' && published && (
        <KnowledgeReviseDialog published={published} onClose={close} onDone={done} />
      )}
      {dialog === 'versions' && (
        <KnowledgeVersionsDialog documentId={documentId} state={state} onClose={close} onDone={done} />
      )}
      {dialog === 'permissions' && permissions && (
        <DocumentPermissionsDialog documentId={documentId} permissions={permissions} onClose={close} onDone={done} />
      )}
      {dialog && typeof dialog === 'object' && (
        <KnowledgeReviewDialog item={dialog.review} publishedId={published?.id} onClose={close} onDone={done} />
      )}
    </section>
  )
}
