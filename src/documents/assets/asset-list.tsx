import { useState } from 'react'
import { extendedApi } from '@/core/api/extended'
import type { AssetListName, AssetPage, AssetRows } from '@/core/api/knowledge/assets'
import { assetErrorMessage } from '@/core/format/failures'
import { useTranslate } from '@/core/i18n'
import { useResource } from '@/core/resource'
import { type AssetFilters, assetErrorKey, assetQueryKey, buildAssetQuery } from '@/core/rules/knowledge/assets'
import { Button } from '@/ui/button'
import { FieldError } from '@/ui/forms/form-field'
import { EmptyState, LoadFailed, Skeleton } from '@/ui/states'
import { useAction } from '@/ui/use-action'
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
  const load = (cursor?: string | null) => extendedApi.assetList(tab, buildAssetQuery(tab, filters, cursor))
  const {
    data: first,
    error,
    code,
    reload,
  } = useResource(assetQueryKey(tab, filters), () => load(), { refreshOnHello: false })
  // Later pages go on from one first page, and are dropped with it.
  const [grown, setGrown] = useState<{ from: unknown; page: AssetPage<Row> } | null>(null)
  const more = useAction((failure) => assetErrorMessage(t, failure))
  const [rowError, setRowError] = useState<string | null>(null)

  const errorKey = assetErrorKey(code)
  if (error) return <LoadFailed error={errorKey ? t(errorKey) : error} onRetry={reload} />
  if (!first) return <Skeleton rows={5} height={64} />

  const { rows, nextCursor } = grown?.from === first ? grown.page : first
  const loadMore = () =>
    more.run(async () => {
      const next = await load(nextCursor)
      setGrown({ from: first, page: { ...next, rows: [...rows, ...next.rows] } })
    })
  const actions = { onLineage, onChanged: reload, onError: setRowError }

  return (
    <>
      {rowError && <FieldError>{rowError}</FieldError>}
      {rows.length === 0 ? (
        <EmptyState>{t(`as.empty.${tab}`)}</EmptyState>
      ) : (
        <div>{rows.map((row) => rowOf(row, actions))}</div>
      )}
      {nextCursor && (
        <Button className="justify-self-center" busy={more.busy} onClick={loadMore}>
          {t(more.busy ? 'as.loading' : 'as.more')}
        </Button>
      )}
      {first.cancelledCount ? <p className="kv-hint">{t('as.cancelledHidden', { n: first.cancelledCount })}</p> : null}
      {more.error && <FieldError>{more.error}</FieldError>}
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
