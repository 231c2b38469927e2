import { createStore } from '../store'
import { onContextChange } from './session'

interface PairingCode {
  companyId: string | null
  code: string | null
  /** Kept with the code, so that no screen shows one that has run out as usable. */
  expiresAt: number | null
  requestVersion: number
  beginRequest(companyId: string, reset?: boolean): number
  setCodeIfCurrent(companyId: string, version: number, code: string, expiresAt?: number | null): void
  clear(): void
}

/** The code with which the active company's next work computer is paired. */
export const usePairingCode = createStore<PairingCode>((set, get) => ({
  companyId: null,
  code: null,
  expiresAt: null,
  requestVersion: 0,

  beginRequest(companyId, reset = false) {
    const requestVersion = get().requestVersion + 1
    set({ companyId, requestVersion, code: companyId === get().companyId && !reset ? get().code : null })
    return requestVersion
  },

  setCodeIfCurrent(companyId, version, code, expiresAt = null) {
    if (companyId === get().companyId && version === get().requestVersion) set({ code, expiresAt })
  },

  clear: () => set({ companyId: null, code: null, requestVersion: get().requestVersion + 1 }),
}))

onContextChange(() => usePairingCode.getState().clear())
