// What the person's place in the organisation allows: which employees they may use, which departments they head.
import { useEffect, useMemo } from 'react'
import { extendedApi } from '../api/extended'
import { canReadBudgets } from '../rules/billing/budgets'
import { type UsableAgentFilter, usableAgentFilter } from '../rules/employees/usable-agents'
import { onContextChange, useSession } from '../session/session'
import { createStore } from '../store'
import { useFeatures } from './features'
import { createLoader } from './loading'

interface UsableAgentsStore {
  loadedFor: string | null
  outOfScope: ReadonlySet<string>
  headOf: string[]
  /** Callers that ask while a request is on its way share it. */
  load(companyId: string): Promise<void>
}

const NOTHING_KNOWN = { loadedFor: null, outOfScope: new Set<string>(), headOf: [] }
const loader = createLoader()

export const useUsableAgents = createStore<UsableAgentsStore>((set) => ({
  ...NOTHING_KNOWN,
  async load(companyId) {
    if (loader.isRunning()) return
    await loader.run({
      request: extendedApi.usableAgents,
      onAnswer: ({ outOfScope, headOf = [] }) => set({ loadedFor: companyId, outOfScope: new Set(outOfScope), headOf }),
      // A failure hides nobody. What is known of the departments stays, or the budgets page would come and go.
      onFailure: () => set({ loadedFor: companyId, outOfScope: NOTHING_KNOWN.outOfScope }),
    })
  },
}))

onContextChange(() => useUsableAgents.setState(NOTHING_KNOWN))

/** Every screen that starts to use the answer asks for a fresh one. Returns whether there is one. */
function useUsableAgentsLoaded(wanted: boolean): boolean {
  const companyId = useSession((session) => session.activeCompanyId)
  useEffect(() => {
    if (wanted && companyId) void useUsableAgents.getState().load(companyId)
  }, [wanted, companyId])
  return useUsableAgents(({ loadedFor }) => wanted && loadedFor !== null && loadedFor === companyId)
}

export function useUsableAgentFilter(): UsableAgentFilter {
  const loaded = useUsableAgentsLoaded(useFeatures((features) => features.status === 'ready'))
  const outOfScope = useUsableAgents((usable) => usable.outOfScope)
  return useMemo(() => usableAgentFilter(loaded, outOfScope), [loaded, outOfScope])
}

/** Owners and admins don't need to ask: they pass `false`. */
export function useCanReadBudgets(enabled: boolean): boolean {
  const loaded = useUsableAgentsLoaded(enabled)
  return useUsableAgents((usable) => canReadBudgets(loaded, usable))
}
