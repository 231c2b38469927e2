import { useState } from 'react'
import { extendedApi } from '@/core/api/extended'
import type { AssetListName, AssetPage, AssetRows } from '@/core/api/knowledge/assets'
import { useTranslate } from '@/core/i18n'
import { usePagedResource } from '@/core/paged-resource'
import { type AssetFilters, assetErrorKey, assetQueryKey, buildAssetQuery } from '@/core/rules/knowledge/assets'
import { FieldError } from '@/ui/forms/form-field'
import { LoadMore } from '@/ui/load-more'
import { EmptyState, LoadFailed, Skeleton } from '@/ui/states'
import {
  DocumentAssetRow,
  FileAssetRow,
  KnowledgeAssetRow,
  type RowActions,
  SkillAssetRow,
  TaskHistoryRow,
} from './asset-rows'

type Row = AssetRows[AssetListName]

interface AssetListProps extends Pick<RowActions, 'onLineage'> {
  tab: AssetListName
  filters: AssetFilters
}

export function AssetList({ tab, filters, onLineage }: AssetListProps) {
  const t = useTranslate()
  const pages = usePagedResource<AssetPage<Row>>(
    assetQueryKey(tab, filters),
    (last) => extendedApi.assetList(tab, buildAssetQuery(tab, filters, last?.nextCursor)),
    ({ nextCursor }) => nextCursor,
  )
  const [rowError, setRowError] = useState<string | null>(null)

  const { data, loading, reload } = pages
  const errorKey = assetErrorKey(pages.code)
  const error = errorKey ? t(errorKey) : pages.error
  if (!data) return error ? <LoadFailed error={error} onRetry={reload} /> : <Skeleton rows={5} height={64} />

  const rows = data.flatMap((page) => page.rows)
  const cancelled = data[0]?.cancelledCount
  const actions = { onLineage, onChanged: reload, onError: setRowError }

  return (
    <>
      {rowError && <FieldError>{rowError}</FieldError>}
      {rows.length === 0 ? (
        <EmptyState>{t(`as.empty.${tab}`)}</EmptyState>
      ) : (
        <div>{rows.map((row) => rowOf(row, actions))}</div>
      )}
      <LoadMore pages={{ ...pages, error }} label={t(loading ? 'as.loading' : 'as.more')} />
      {cancelled ? <p className="kv-hint">{t('as.cancelledHidden', { n: cancelled })}</p> : null}
    </>
  )
}

function rowOf(row: Row, actions: RowActions) {
  if ('agent' in row) return <SkillAssetRow key={`${row.agent.id}:${row.path}`} row={row} />
  if ('runs' in row) return <TaskHistoryRow key={row.id} row={row} {...actions} />
  if (row.origin === 'knowledge') return <KnowledgeAssetRow key={row.id} row={row} {...actions} />
  if (row.origin === 'file') return <FileAssetRow key={`${row.id}:${row.workItem?.id}`} row={row} {...actions} />
  return <DocumentAssetRow key={row.id} row={row} {...actions} />
}
