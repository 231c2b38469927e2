import { Card } from '@/ui/card'
import { PageSuspense } from '@/ui/page-suspense'
import { Skeleton } from '@/ui/states'
import './pages.css'

export const PageFallback = () => (
  <div className="kv-view kv-page-fallback">
    <Card>
      <Skeleton rows={3} height={120} />
    </Card>
  </div>
)

/** Keeps a failure to load until it is rebuilt: give it the page's name as its key. */
export const PageFrame = PageSuspense
