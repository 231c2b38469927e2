import { useTranslate } from '@/core/i18n'
import type { PagedResource } from '@/core/paged-resource'
import { Button } from '@/ui/button'
import { IconWarning } from '@/ui/icons'
import { EmptyState, Skeleton } from '@/ui/states'

interface PageEndProps {
  pages: PagedResource<unknown[]>
  empty: string
  failed: string
}

/** What stands after a paged list, or in its place. */
export function PageEnd({ pages, empty, failed }: PageEndProps) {
  const t = useTranslate()
  const { data, error, loading, hasMore, loadMore } = pages
  const more = (
    <Button size="small" className="justify-self-center" busy={loading} onClick={loadMore}>
      {t(loading ? 'live.loading' : error === null ? 'live.loadMore' : 'live.retry')}
    </Button>
  )
  if (data?.[0]?.length) return hasMore && more
  if (loading) return <Skeleton />
  if (error === null) return <EmptyState>{empty}</EmptyState>
  return (
    <EmptyState className="kv-failed" icon={<IconWarning />} action={more}>
      <p role="alert">{failed}</p>
    </EmptyState>
  )
}
