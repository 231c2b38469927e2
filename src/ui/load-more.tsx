import type { PagedResource } from '@/core/paged-resource'
import { Button } from './button'
import { FieldError } from './forms/form-field'

/** The end of a paged list: the way to its next page, and why the last load failed. */
export function LoadMore({ pages, label }: { pages: PagedResource<unknown>; label: string }) {
  if (!pages.data || (!pages.hasMore && !pages.error)) return null
  return (
    <div className="grid justify-items-center gap-2 py-2">
      {pages.hasMore && (
        <Button size="small" busy={pages.loading} onClick={pages.loadMore}>
          {label}
        </Button>
      )}
      {pages.error && <FieldError>{pages.error}</FieldError>}
    </div>
  )
}
