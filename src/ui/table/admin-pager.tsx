import { Fragment } from 'react'
import { useBaseTranslate } from '@/core/i18n'
import { PagerButton } from './pager-button'

interface AdminPagerProps {
  total: number
  pageSize: number
  offset: number
  loading?: boolean
  onPage(offset: number): void
}

/** The first two, the last two and the current one with its neighbours, counted from 1. */
function shownPages(current: number, pages: number): number[] {
  const wanted = new Set([1, 2, current - 1, current, current + 1, pages - 1, pages])
  return [...wanted].filter((page) => page >= 1 && page <= pages).sort((a, b) => a - b)
}

/** The numbered pager. It draws nothing while all fits on one page. */
export function AdminPager({ total, pageSize, offset, loading, onPage }: AdminPagerProps) {
  const t = useBaseTranslate()
  const pages = Math.ceil(total / pageSize)
  if (pages <= 1) return null
  const current = Math.floor(offset / pageSize) + 1
  const shown = shownPages(current, pages)
  const leadTo = (page: number) => ({
    disabled: loading || page < 1 || page > pages,
    onClick: () => page !== current && onPage((page - 1) * pageSize),
  })

  return (
    <div className="kv-pager">
      <span role="status">
        {t('adminPager.range', { from: offset + 1, to: Math.min(offset + pageSize, total), total })}
      </span>
      <div>
        <PagerButton {...leadTo(current - 1)}>{t('adminPager.prev')}</PagerButton>
        {shown.map((page) => (
          <Fragment key={page}>
            {page > 1 && !shown.includes(page - 1) && <span aria-hidden>…</span>}
            <PagerButton className="kv-page-number" aria-current={page === current && 'page'} {...leadTo(page)}>
              {page}
            </PagerButton>
          </Fragment>
        ))}
        <PagerButton {...leadTo(current + 1)}>{t('adminPager.next')}</PagerButton>
      </div>
    </div>
  )
}
