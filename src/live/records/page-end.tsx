import { useTranslate } from '@/core/i18n'
import { Button } from '@/ui/button'
import { IconWarning } from '@/ui/icons'
import { EmptyState, Skeleton } from '@/ui/states'
import type { Pages } from './use-pages'

/** What stands after a paged list, or in its place. */
export function PageEnd<Item>({ pages, empty, failed }: { pages: Pages<Item>; empty: string; failed: string }) {
  const t = useTranslate()
  const { items, phase, hasMore, loadMore } = pages
  const more = (
    <Button size="small" className="justify-self-center" busy={phase === 'loading'} onClick={loadMore}>
      {t(({ loading: 'live.loading', error: 'live.retry', ready: 'live.loadMore' } as const)[phase])}
    </Button>
  )
  if (items.length > 0) return hasMore && more
  if (phase === 'loading') return <Skeleton />
  if (phase === 'ready') return <EmptyState>{empty}</EmptyState>
  return (
    <EmptyState className="kv-failed" icon={<IconWarning />} action={more}>
      <p role="alert">{failed}</p>
    </EmptyState>
  )
}
