import { useEffect, useState } from 'react'
import { extendedApi } from '@/core/api/extended'
import type { KnowledgePage } from '@/core/api/knowledge/knowledge'
import { useTranslate } from '@/core/i18n'
import { usePagedResource } from '@/core/paged-resource'
import type { Slots } from '@/core/slots'
import { IconBook } from '@/ui/icons'
import { ignoreLatePresses } from '@/ui/layers/stray-presses'
import { LoadMore } from '@/ui/load-more'
import { EmptyState, LoadFailed, Skeleton } from '@/ui/states'
import { type Notice, NoticeLine } from '../parts'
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
  const pages = usePagedResource<KnowledgePage>(
    `knowledge-items:${JSON.stringify([filter, query, projectId, withoutDocument])}`,
    (last) =>
      extendedApi.knowledgeItems(filter, query, last?.nextCursor ?? undefined, undefined, {
        project: projectId,
        withoutDocument,
      }),
    ({ nextCursor }) => nextCursor,
  )
  const { data, error, reload } = pages
  const [notice, setNotice] = useState<Notice | null>(null)

  useEffect(() => {
    if (data?.[0]) onReviewCount?.(data[0].reviewCount)
  }, [data, onReviewCount])
  if (!data) return error ? <LoadFailed error={error} onRetry={reload} /> : <Skeleton rows={4} />

  const rows = data.flatMap((page) => page.rows)
  return (
    <div ref={ignoreLatePresses} className="kv-knowledge-list">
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
      <LoadMore pages={pages} label={t('kn.loadMore')} />
    </div>
  )
}
