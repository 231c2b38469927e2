import type { ReactNode } from 'react'
import type { DocumentRow } from '@/core/api/knowledge/documents'
import { useRelativeTime } from '@/core/format/use-time'
import { useTranslate } from '@/core/i18n'
import { openDocument } from '@/core/navigation/openers'
import { toneForId } from '@/core/rules/tone'
import { IconChevronRight, IconDocument } from './icons'
import { EmptyState } from './states'

interface DocumentListProps<Row> {
  docs: readonly Row[]
  empty: string
  /** Without it a row names who made the document. */
  showProject?: boolean
  /** Stands beside a row, outside of what opens the document. */
  trailing?(row: Row): ReactNode
}

export function DocumentList<Row extends DocumentRow>({
  docs,
  empty,
  showProject = true,
  trailing,
}: DocumentListProps<Row>) {
  const t = useTranslate()
  const ago = useRelativeTime()
  if (docs.length === 0) return <EmptyState icon={<IconDocument />}>{empty}</EmptyState>

  const originOf = (doc: Row) =>
    showProject ? (doc.project?.name ?? t('dash.noProject')) : (doc.createdBy?.name ?? '')
  return (
    <div className="kv-flush">
      {docs.map((doc) => (
        <div key={doc.id} className="flex items-center gap-1">
          <button type="button" className="kv-row min-w-0" onClick={() => openDocument(doc.id)}>
            <span className={`kv-tile kv-tone-${toneForId(doc.id)}`}>
              <IconDocument />
            </span>
            <span className="kv-row-main">
              <span className="kv-row-title kv-cut">{doc.title || '—'}</span>
              <span className="kv-row-meta kv-cut">
                {t('dash.docMeta', { project: originOf(doc), time: ago(doc.updatedAt) })}
              </span>
            </span>
            <IconChevronRight />
          </button>
          {trailing?.(doc)}
        </div>
      ))}
    </div>
  )
}
