import { useEffect, useState } from 'react'
import { Virtualizer } from 'virtua'
import { useBaseTranslate, useTranslate } from '@/core/i18n'
import { preloadSlot, Slot } from '@/core/registry'
import { useResource } from '@/core/resource'
import { useDocuments } from '@/core/stores/documents'
import { toastFailure } from '@/core/stores/status-toast'
import { IconButton } from '@/ui/button'
import { Checkbox } from '@/ui/forms/toggle'
import { IconDocument, IconPlus } from '@/ui/icons'
import { EmptyState, LoadFailed, Skeleton } from '@/ui/states'
import { useRequest } from '@/ui/use-request'
import { DocumentKnowledgeBanner } from '../knowledge/strip/banner'
import { DocumentKnowledgeTag, useDocumentKnowledgeLabels } from '../knowledge/strip/labels'
import { useByline } from './document-age'
import { DocumentProjectPicker } from './project-picker'
import './pages.css'

export function DocumentsView() {
  const t = useBaseTranslate()
  const list = useDocuments((documents) => documents.list)
  const selectedId = useDocuments((documents) => documents.selectedId)
  const isGone = useDocuments(({ goneIds }) => selectedId !== null && goneIds.includes(selectedId))
  const firstId = list[0]?.id
  useEffect(() => {
    if (!selectedId && firstId) useDocuments.getState().select(firstId)
  }, [selectedId, firstId])
  const loaded = useDocuments((documents) => documents.loaded)
  // Its code is the largest of all, and need not wait for the list.
  useEffect(() => preloadSlot('DocumentEditor'), [])

  return (
    <div className="kv-split kv-documents">
      <DocumentsColumn />
      <div className="kv-talk">
        <div key={selectedId} className="kv-sheet overflow-hidden">
          {loaded && selectedId && (
            <>
              {!isGone && <DocumentKnowledgeBanner documentId={selectedId} />}
              {!isGone && <DocumentProjectPicker documentId={selectedId} />}
              <Slot name="DocumentEditor" props={{ documentId: selectedId }} />
            </>
          )}
          {loaded && !selectedId && (
            <EmptyState className="m-auto" icon={<IconDocument />}>
              {t(firstId ? 'docs.pickFromList' : 'docs.emptyCta')}
            </EmptyState>
          )}
        </div>
      </div>
    </div>
  )
}

function DocumentsColumn() {
  const t = useBaseTranslate()
  const product = useTranslate()
  const { list, loaded, selectedId, select, load, create } = useDocuments((documents) => documents)
  const { error, reload } = useResource('documents', load)
  const labels = useDocumentKnowledgeLabels()
  const byline = useByline()
  const { busy, run } = useRequest()
  const [knowledgeOnly, setKnowledgeOnly] = useState(false)
  const rows =
    knowledgeOnly && labels ? list.filter(({ id }) => labels.published.has(id) || labels.pending.has(id)) : list

  const selected = rows.findIndex(({ id }) => id === selectedId)

  return (
    <section className="kv-list" aria-label={t('docs.title')}>
      <header className="kv-pane-head">
        <h1>{t('docs.title')}</h1>
        <IconButton
          label={t('docs.newDocument')}
          busy={busy}
          onClick={() => run(() => create({ title: t('docs.untitled') }).catch(toastFailure))}
        >
          <IconPlus />
        </IconButton>
      </header>
      {labels && <Checkbox label={product('dk.filter')} checked={knowledgeOnly} onCheckedChange={setKnowledgeOnly} />}
      <div className="kv-scroll">
        {!loaded && (error ? <LoadFailed error={error} onRetry={reload} /> : <Skeleton rows={6} />)}
        {loaded && list.length === 0 && <EmptyState>{t('docs.empty')}</EmptyState>}
        <Virtualizer data={rows} keepMounted={selected < 0 ? [] : [selected]}>
          {(row) => (
            <button
              key={row.id}
              type="button"
              className="kv-entry mb-0.5"
              aria-current={row.id === selectedId}
              onClick={() => select(row.id)}
            >
              <span className="kv-row-main">
                <span className="kv-entry-title">
                  <span className="kv-cut" title={row.title}>
                    {row.title || t('docs.untitled')}
                  </span>
                  <DocumentKnowledgeTag documentId={row.id} labels={labels} />
                </span>
                <span className="kv-row-meta kv-cut">{byline(row)}</span>
              </span>
            </button>
          )}
        </Virtualizer>
      </div>
    </section>
  )
}
