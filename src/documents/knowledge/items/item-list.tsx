import { useEffect, useState } from 'react'
import { extendedApi } from '@/core/api/extended'
import type { KnowledgePage } from '@/core/api/knowledge/knowledge'
import { errorMessage } from '@/core/errors'
import { useTranslate } from '@/core/i18n'
import { useResource } from '@/core/resource'
import type { Slots } from '@/core/slots'
import { Button } from '@/ui/button'
import { IconBook } from '@/ui/icons'
import { EmptyState, LoadFailed, Skeleton } from '@/ui/states'
import { useAction } from '@/ui/use-action'
import { type Notice, NoticeLine } from '../pieces'
import { KnowledgeItemCard } from './item-card'

type ItemListProps = Slots['KnowledgeItemList'] & { focusId?: string; onReviewCount?(count: number): void }

export function KnowledgeItemList({
  filter,
  query = '',
  projectId,
  withoutDocument,
  emptyText,
  focusId,
  onReviewCount,
}: ItemListProps) {
  const t = useTranslate()
  const load = (cursor?: string) =>
    extendedApi.knowledgeItems(filter, query, cursor, undefined, { project: projectId, withoutDocument })
  const key = `knowledge-items:${JSON.stringify([filter, query, projectId, withoutDocument])}`
  const { data: first, error, reload } = useResource(key, load, { refreshOnHello: false })
  // Later pages belong to the first page that they followed, and go with it.
  const [more, setMore] = useState<{ after: KnowledgePage; pages: KnowledgePage[] } | null>(null)
  const [notice, setNotice] = useState<Notice | null>(null)
  const { busy, run } = useAction()

  useEffect(() => {
    if (first) onReviewCount?.(first.reviewCount)
  }, [first, onReviewCount])
  if (!first) return error ? <LoadFailed error={error} onRetry={reload} /> : <Skeleton rows={4} />

  const later = more?.after === first ? more.pages : []
  const rows = [first, ...later].flatMap((page) => page.rows)
  const { nextCursor } = later.at(-1) ?? first
  const loadMore = (cursor: string) =>
    load(cursor).then(
      (page) => setMore({ after: first, pages: [...later, page] }),
      (failure) => setNotice({ tone: 'error', text: errorMessage(failure) }),
    )

  return (
    <div className="kv-knowledge-list">
      <NoticeLine notice={notice} />
      {filter === 'review' && <p className="kv-hint">{t('kn.reviewHint')}</p>}
      {rows.length === 0 && <EmptyState icon={<IconBook />}>{emptyText ?? t(`kn.empty.${filter}`)}</EmptyState>}
      {rows.map((item) => (
        <KnowledgeItemCard
          key={item.id}
          item={item}
          focused={item.id === focusId}
          onChanged={reload}
          onNotice={setNotice}
        />
      ))}
      {nextCursor && (
        <Button className="mt-3 justify-self-center" busy={busy} onClick={() => run(() => loadMore(nextCursor))}>
          {t('kn.loadMore')}
        </Button>
      )}
    </div>
  )
}
