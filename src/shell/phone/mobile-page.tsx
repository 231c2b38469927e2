import type { NavPage } from '@/core/navigation/pages'
import { PageFrame } from '../pages/page-frame'
import { PageSwitch } from '../pages/page-switch'

/** A page in the room that a phone screen's head leaves. */
export function MobilePage({ page }: { page: NavPage }) {
  return (
    <div className="kv-page-area flex-1">
      <PageFrame key={page.name}>
        <PageSwitch page={page} mobile />
      </PageFrame>
    </div>
  )
}
