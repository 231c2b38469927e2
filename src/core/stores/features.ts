import type { CompanyFeatures } from '../api/company/features'
import { extendedApi } from '../api/extended'
import type { FeatureFlag } from '../rules/company/flags'
import { getActiveCompanyId, onContextChange, rememberContext, useSession } from '../session/session'
import { readStored, writeStored } from '../storage'
import { createStore } from '../store'
import { wait } from '../wait'

const FEATURES_TIMEOUT_MS = 3000
const FEATURES_RETRY_DELAYS_MS = [300, 1000, 2500, 5000]

const PROVISIONING_KEY = 'kovra.platform.provisioning'
const seenKey = (companyId: string | null) => `kovra.shell.last:${companyId}`

type FeaturesStatus = 'idle' | 'loading' | 'retrying' | 'ready' | 'error'

interface Features {
  status: FeaturesStatus
  /** The company that the other fields belong to. */
  companyId: string | null
  role: string | null
  flags: Record<string, boolean>
  platformProvisioning: boolean
  /** This company's features have been loaded on this device before. */
  seenBefore: boolean
  load(): Promise<void>
  /** For an open window, whose features operators may have switched: what it holds stays until the answer is there. */
  refresh(): Promise<void>
}

const UNKNOWN = { status: 'idle', companyId: null, role: null, flags: {}, seenBefore: false } as const
const wasProvisioned = () => readStored(PROVISIONING_KEY) === '1'

function inTime(request: Promise<void>): Promise<void> {
  let timer: ReturnType<typeof setTimeout>
  const late = new Error(`features request timed out after ${FEATURES_TIMEOUT_MS}ms`)
  const limit = new Promise<never>((_, reject) => {
    timer = setTimeout(reject, FEATURES_TIMEOUT_MS, late)
  })
  return Promise.race([request, limit]).finally(() => clearTimeout(timer))
}

function accept(companyId: string | null, { role, flags, ...answer }: CompanyFeatures) {
  const platformProvisioning = answer.platformProvisioning === true
  writeStored(seenKey(companyId), '1')
  writeStored(PROVISIONING_KEY, platformProvisioning ? '1' : '0')
  useFeatures.setState({ status: 'ready', role, flags: flags ?? {}, platformProvisioning, seenBefore: true })
}

let newestLoad = 0

/** Returns a test of whether this load is still the newest, and its person and company are still there. */
function beginLoad(): () => boolean {
  const thisLoad = ++newestLoad
  const isSameContext = rememberContext()
  return () => thisLoad === newestLoad && isSameContext()
}

export const useFeatures = createStore<Features>((set, get) => ({
  ...UNKNOWN,
  platformProvisioning: wasProvisioned(),

  async load() {
    const isCurrent = beginLoad()
    const companyId = getActiveCompanyId()
    set({
      ...UNKNOWN,
      status: 'loading',
      companyId,
      platformProvisioning: get().platformProvisioning || wasProvisioned(),
      seenBefore: ['0', '1'].includes(readStored(seenKey(companyId)) ?? ''),
    })

    // The first answer counts, however late: on a slow line every attempt may run out of time.
    const isWaiting = () => isCurrent() && get().status !== 'ready'
    const take = (answer: CompanyFeatures) => void (isWaiting() && accept(companyId, answer))
    for (let attempt = 0; isWaiting(); attempt++) {
      try {
        return await inTime(extendedApi.features().then(take))
      } catch (error) {
        if (!isWaiting()) return
        const delay = FEATURES_RETRY_DELAYS_MS[attempt]
        set({ status: delay ? 'retrying' : 'error' })
        if (!delay) return console.warn('[kovra] features unavailable after retries', error)
        await wait(delay)
      }
    }
  },

  async refresh() {
    const { status, companyId } = get()
    if (status !== 'ready' && status !== 'error') return
    const isCurrent = beginLoad()
    const answer = await extendedApi.features().catch(() => null)
    if (answer && isCurrent()) accept(companyId, answer)
  },
}))

onContextChange(() => useFeatures.setState(UNKNOWN))

/** A company known on this device opens even while the server is out of reach, with every flag off. */
function featuresUsable({ status, companyId, seenBefore }: Features, activeCompanyId: string | null): boolean {
  if (companyId !== activeCompanyId || status === 'idle' || status === 'loading') return false
  return status === 'ready' || seenBefore
}

export function useFeaturesUsable(): boolean {
  const activeCompanyId = useSession((session) => session.activeCompanyId)
  return useFeatures((features) => featuresUsable(features, activeCompanyId))
}

export const useFeaturesFailed = () => useFeatures(({ status }) => status === 'error')
export const useFeatureFlag = (flag: FeatureFlag) => useFeatures(({ flags }) => flags[flag] === true)

export const usePlatformProvisioning = () => useFeatures((features) => features.platformProvisioning)
/** The company hires its own digital employees and pairs its own computers. */
export const useSelfProvisioned = () => !usePlatformProvisioning()
const isSelfProvisionedReady = ({ status, platformProvisioning }: Features) =>
  status === 'ready' && !platformProvisioning
export const useSelfProvisionedReady = () => useFeatures(isSelfProvisionedReady)
