import { Card } from '@/ui/card'
import { Skeleton } from '@/ui/states'
import './pages.css'

export const PageFallback = () => (
  <div className="kv-view kv-page-fallback">
    <Card>
      <Skeleton rows={3} height={120} />
    </Card>
  </div>
)
