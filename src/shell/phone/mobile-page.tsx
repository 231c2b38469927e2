import { useRef } from 'react'
import type { NavPage } from '@/core/navigation/pages'
import { placeOf } from '@/core/navigation/place'
import { PAGE_SCROLLER, useKeptScroll } from '@/ui/kept-scroll'
import { PageSuspense } from '@/ui/page-suspense'
import { PageSwitch } from '../pages/page-switch'

/** A page in the room that a phone screen's head leaves. */
export function MobilePage({ page }: { page: NavPage }) {
  const area = useRef<HTMLDivElement>(null)
  useKeptScroll(area, PAGE_SCROLLER, placeOf(page))
  return (
    <div ref={area} className="kv-page-area flex-1">
      <PageSuspense key={page.name}>
        <PageSwitch page={page} mobile />
      </PageSuspense>
    </div>
  )
}
