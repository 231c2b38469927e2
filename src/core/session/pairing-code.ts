import { createStore } from '../store'
import { onContextChange } from './session'

interface PairingCode {
  companyId: string | null
  code: string | null
  requestVersion: number
  beginRequest(companyId: string, reset?: boolean): number
  setCodeIfCurrent(companyId: string, version: number, code: string): void
  clear(): void
}

/** The code with which the active company's next work computer is paired. */
export const usePairingCode = createStore<PairingCode>((set, get) => ({
  companyId: null,
  code: null,
  requestVersion: 0,

  beginRequest(companyId, reset = false) {
    const requestVersion = get().requestVersion + 1
    set({ companyId, requestVersion, code: companyId === get().companyId && !reset ? get().code : null })
    return requestVersion
  },

  setCodeIfCurrent(companyId, version, code) {
    if (companyId === get().companyId && version === get().requestVersion) set({ code })
  },

  clear: () => set({ companyId: null, code: null, requestVersion: get().requestVersion + 1 }),
}))

onContextChange(() => usePairingCode.getState().clear())
