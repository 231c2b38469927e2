import type { NavPage } from '@/core/navigation/pages'
import { PageSuspense } from '@/ui/page-suspense'
import { PageSwitch } from '../pages/page-switch'

/** A page in the room that a phone screen's head leaves. */
export function MobilePage({ page }: { page: NavPage }) {
  return (
    <div className="kv-page-area flex-1">
      <PageSuspense key={page.name}>
        <PageSwitch page={page} mobile />
      </PageSuspense>
    </div>
  )
}
