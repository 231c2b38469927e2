import type { PlatformStats } from '@/core/api/platform/accounts'
import type { OverviewAlerts } from '../overview/use-overview-alerts'
import type { ConsoleRoute } from '../routing/route'

/** What every page is given; it takes what it needs. */
export interface PageProps {
  route: ConsoleRoute
  alerts: OverviewAlerts
  stats: PlatformStats | null
  platformProvisioning: boolean
  onAccessChanged(): void
}
