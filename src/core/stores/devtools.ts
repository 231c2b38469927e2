import { api } from '../api'
import type { DevtoolsCapabilities } from '../api/account/me'
import { onContextChange } from '../session/session'
import { createStore } from '../store'
import { setDevModeEnabled } from '../transport/http'
import { createLoader } from './loading'

const DEVTOOLS_DEFAULTS: DevtoolsCapabilities = {
  enabled: false,
  canEnable: false,
  localDev: false,
  productionDevMode: false,
  role: 'member',
}

interface Devtools extends DevtoolsCapabilities {
  /** Also after a failure, so that guarded screens stop waiting. */
  loaded: boolean
  load(): Promise<void>
  setDevMode(on: boolean): Promise<void>
}

const loader = createLoader()

export const useDevtools = createStore<Devtools>((set) => {
  const accept = (capabilities: DevtoolsCapabilities) => set({ ...capabilities, loaded: true })
  const ask = { request: () => api.getDevtoolsCapabilities(), onAnswer: accept }
  return {
    ...DEVTOOLS_DEFAULTS,
    loaded: false,
    load: () =>
      loader.run({
        ...ask,
        onFailure(error) {
          console.warn('[devtools] capability check failed', error)
          accept(DEVTOOLS_DEFAULTS)
        },
      }),
    setDevMode(on) {
      // First the choice: the server answers by the header that it adds.
      setDevModeEnabled(on)
      return loader.run(ask)
    },
  }
})

onContextChange(() => useDevtools.setState({ ...DEVTOOLS_DEFAULTS, loaded: false }))
