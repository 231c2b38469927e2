import { useState } from 'react'
import type { DirectorySummary } from '@/core/api/platform/companies'
import { useResource } from '@/core/resource'
import { sumOf } from '@/core/rules/lists'
import { PlatformAdminApi } from '../api'
import type { SummaryOffsets } from '../api/companies'
import { useWindowEvent } from '../routing/navigation'

const REFRESH_OVERVIEW_EVENT = 'kc:refresh-overview-alerts'

export const refreshOverviewAlerts = () => void window.dispatchEvent(new Event(REFRESH_OVERVIEW_EVENT))

function overviewPendingCounts({ urgent, kpis, componentAlerts }: DirectorySummary) {
  const components = sumOf(componentAlerts, ({ attention }) => attention)
  return { pending: urgent.total + components, red: kpis.red + components }
}

export type OverviewAlerts = ReturnType<typeof useOverviewAlerts>

/** The shell holds the only one: it feeds the overview and the badge of its entry. */
export function useOverviewAlerts() {
  const [{ offsets, paged }, setPaging] = useState({ offsets: {} as SummaryOffsets, paged: 0 })
  const summary = useResource('platform-directory-summary', () => PlatformAdminApi.directorySummary(offsets), {
    revision: paged,
  })
  const { data, reload } = summary
  useWindowEvent(REFRESH_OVERVIEW_EVENT, reload)

  function onPage(section: 'urgent' | 'later' | 'expiring', page: number) {
    if (!data) return
    const shown = {
      urgentOffset: data.urgent.offset,
      laterOffset: data.later.offset,
      expiringOffset: data.expiring.offset,
    }
    setPaging({ offsets: { ...shown, [`${section}Offset`]: (page - 1) * data[section].limit }, paged: paged + 1 })
  }

  return { ...summary, ...(data ? overviewPendingCounts(data) : { pending: 0, red: 0 }), onPage }
}
