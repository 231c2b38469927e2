import { api } from '../api'
import type { Iso } from '../api/common'
import type {
  ApiComputer,
  ComputerRef,
  ComputerStatus,
  DetectedEngine,
  EngineDefaults,
} from '../api/computers/computers'
import { errorMessage } from '../errors'
import { translate } from '../i18n'
import { once } from '../once'
import { lookUp } from '../rules/values'
import { onContextChange } from '../session/session'
import { createStore } from '../store'
import { onEvent } from '../transport/events'
import { createLoader } from './loading'

export interface Computer extends ComputerRef {
  availableEngines: string[]
  detectedEngines: DetectedEngine[]
  enginesDetectedAt: Iso | null
  lastSeenAt: Iso | null
  pairedAt: Iso | null
  daemonVersion: string | null
  /** Runs as a service rather than as a foreground command. */
  daemonSupervised: boolean | null
  latestDaemonVersion: string | null
  daemonOutdated: boolean
  engineDefaults?: EngineDefaults
}

export const normalizeComputer = ({ id, name, kind, status, ...sent }: ApiComputer): Computer => ({
  id,
  name,
  kind,
  status,
  availableEngines: sent.available_engines ?? [],
  detectedEngines: sent.detected_engines ?? [],
  enginesDetectedAt: sent.engines_detected_at ?? null,
  lastSeenAt: sent.last_seen_at ?? null,
  pairedAt: sent.paired_at ?? null,
  daemonVersion: sent.daemon_version ?? null,
  daemonSupervised: sent.daemon_supervised ?? null,
  latestDaemonVersion: sent.latest_daemon_version ?? null,
  daemonOutdated: sent.daemon_outdated ?? false,
  ...(sent.engine_defaults && { engineDefaults: sent.engine_defaults }),
})

const HOSTED_KIND_KEYS = { cloud: 'computer.cloud', vps: 'computer.hosted' } as const

export const computerNameOrKind = ({ name, kind }: Pick<Computer, 'name' | 'kind'>) =>
  name || translate(lookUp(HOSTED_KIND_KEYS, kind) ?? 'computer.byoa')

export const isHostedComputer = (computer: Pick<Computer, 'kind'> | null | undefined) =>
  computer?.kind === 'vps' || computer?.kind === 'cloud'

interface Computers {
  byId: Record<string, Computer>
  loaded: boolean
  loadError: string | null
  /** Starts from an empty store. */
  load(): Promise<void>
  /** Keeps the records until the answer is there. */
  refresh(): Promise<void>
  applyStatus(computerId: string, status: ComputerStatus): void
}

const EMPTY = { byId: {}, loaded: false, loadError: null }
const loader = createLoader()

export const isComputerOn = (status?: ComputerStatus) => status === 'online' || status === 'busy'

export const useComputers = createStore<Computers>((set, get) => ({
  ...EMPTY,
  load() {
    set(EMPTY)
    return loadComputers()
  },
  refresh: loadComputers,
  applyStatus(computerId, status) {
    const { byId } = get()
    const computer = byId[computerId]
    if (computer) set({ byId: { ...byId, [computerId]: { ...computer, status } } })
  },
}))

function loadComputers(): Promise<void> {
  useComputers.setState({ loadError: null })
  return loader.run({
    request: api.getComputers,
    onAnswer(list) {
      const byId = Object.fromEntries(list.map((computer) => [computer.id, normalizeComputer(computer)]))
      useComputers.setState({ byId, loaded: true })
    },
    onFailure(error) {
      console.warn('[computers] fetch failed', error)
      useComputers.setState({ loadError: errorMessage(error) })
    },
  })
}

onContextChange(() => useComputers.setState(EMPTY))

/** All but the product's cloud, which no company pairs. */
export const countOwnComputers = ({ byId }: Pick<Computers, 'byId'>) =>
  Object.values(byId).filter(({ kind }) => kind !== 'cloud').length

/** The pairing code on the screen is spent then. */
export const onComputerPaired = (listener: () => void) =>
  useComputers.subscribe((now, before) => {
    if (before.loaded && countOwnComputers(now) > countOwnComputers(before)) listener()
  })

const followComputers = once(() => {
  onEvent('hello', loadComputers)
  onEvent('computers.status', ({ computerId, status }) => {
    const { byId, applyStatus } = useComputers.getState()
    // A computer that comes online may bring new engines, versions and defaults.
    if (status === 'online' || !byId[computerId] || loader.isRunning()) void loadComputers()
    else applyStatus(computerId, status)
  })
})

export function startComputersSync(): void {
  followComputers()
  const { loaded, load, refresh } = useComputers.getState()
  // A page that was opened first shows them already.
  void (loaded ? refresh() : load())
}
