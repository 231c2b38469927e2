// Pages that not everyone has. Who arrives without the right is led away, and leaves no step in the history.
import { useEffect } from 'react'
import { useKovraNav } from '@/core/navigation/nav'
import { DASHBOARD_PAGE } from '@/core/navigation/pages'
import { useDevtools } from '@/core/stores/devtools'
import { useFeatureFlag, useFeatures } from '@/core/stores/features'
import { ObservabilityView, RequirementsPage } from './lazy-pages'

export function RequirementsRoute({ requirementId }: { requirementId?: string | null }) {
  const offered = useFeatureFlag('kovra_requirements')
  const settled = useFeatures(({ status }) => status === 'ready' || status === 'error')
  useEffect(() => {
    if (settled && !offered) useKovraNav.getState().replace(DASHBOARD_PAGE)
  }, [settled, offered])
  return offered && <RequirementsPage requirementId={requirementId} />
}

export function ObservabilityRoute() {
  const { enabled, loaded } = useDevtools()
  return enabled ? <ObservabilityView /> : loaded && <ObservabilityFallback />
}

function ObservabilityFallback(): null {
  useEffect(() => useKovraNav.getState().replace({ name: 'chat' }), [])
  return null
}
