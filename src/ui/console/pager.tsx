import { PagerButton } from '../table/pager-button'

interface PagerProps {
  page?: { total: number; limit: number; offset: number } | null
  /** Pages count from 1. */
  onPage(page: number): void
  loading?: boolean
}

/** Steps through a directory, a page at a time. */
export function Pager({ page, onPage, loading }: PagerProps) {
  if (!page || page.total <= page.limit) return null
  const current = Math.floor(page.offset / page.limit) + 1
  const pages = Math.ceil(page.total / page.limit)
  return (
    <div className="kv-pager">
      <PagerButton disabled={loading || current <= 1} onClick={() => onPage(current - 1)}>
        上一页
      </PagerButton>
      <span role="status">{`第 ${current} / ${pages} 页 · 共 ${page.total} 条`}</span>
      <PagerButton disabled={loading || current >= pages} onClick={() => onPage(current + 1)}>
        下一页
      </PagerButton>
    </div>
  )
}
