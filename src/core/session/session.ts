import type { CompanyMembership, ServerCapabilities, User } from '../api/account/account'
import { createSignal } from '../signal'
import { readStored, writeStored } from '../storage'
import { createStore } from '../store'

const TOKEN_KEY = 'mirvox.auth.token'
const COMPANY_KEY = 'mirvox.auth.company'

/** Grows by one whenever the person or the active company changes. */
type ContextEpoch = number

interface ContextChange {
  /** Also true for a new token whose person the server has not named yet. */
  userChanged: boolean
  companyChanged: boolean
  /** The person left on purpose, so what they kept on this device goes too. An expired session keeps it. */
  signedOut: boolean
}

export interface Session {
  token: string | null
  user: User | null
  companies: CompanyMembership[]
  activeCompanyId: string | null
  contextEpoch: ContextEpoch
  ready: boolean
  serverCapabilities: ServerCapabilities | null
  setSession(token: string, user: User, companyId?: string | null): void
  setMe(user: User, companies: CompanyMembership[], suggestedCompanyId: string | null): void
  setUserName(name: string): void
  setServerCapabilities(capabilities: ServerCapabilities | null): void
  setActiveCompany(companyId: string): void
  addCompany(membership: CompanyMembership): void
  removeCompany(companyId: string, nextCompanyId: string | null): boolean
  clear(cause?: 'signed-out' | 'expired'): void
  markReady(): void
}

/** Stands in a fresh session until the server has named the person. */
export const PLACEHOLDER_USER: User = { id: '', email: '', name: '' }

const contextChanges = createSignal<ContextChange>('session')

/** Whatever belongs to a person or a company registers its own reset here; it runs before any screen redraws. */
export const onContextChange = contextChanges.on

const contextEndings = createSignal<(request: Promise<unknown>) => void>('session')

/** Runs while the old token and company still hold. A sign-out waits for the request that a listener hands back. */
export const onContextEnding = contextEndings.on

export function announceContextEnding(): Promise<unknown> {
  const requests: Promise<unknown>[] = []
  contextEndings.emit((request) => requests.push(request))
  return Promise.allSettled(requests)
}

const firstMembership = (companies: CompanyMembership[], ...wanted: (string | null)[]) =>
  wanted.find((id) => companies.some((company) => company.id === id)) ?? companies[0]?.id ?? null

export const useSession = createStore<Session>((set, get) => {
  function enter(next: Partial<Session>, { userChanged = false, signedOut = false } = {}) {
    const companyChanged = next.activeCompanyId !== get().activeCompanyId
    if (!userChanged && !companyChanged) return set(next)
    void announceContextEnding()
    set({ ...next, contextEpoch: get().contextEpoch + 1 })
    contextChanges.emit({ userChanged, companyChanged, signedOut })
  }

  function workFor(activeCompanyId: string | null, next: Partial<Session> = {}, userChanged = false) {
    writeStored(COMPANY_KEY, activeCompanyId)
    enter({ ...next, activeCompanyId }, { userChanged })
  }

  return {
    token: readStored(TOKEN_KEY),
    user: null,
    companies: [],
    activeCompanyId: readStored(COMPANY_KEY),
    contextEpoch: 0,
    ready: false,
    serverCapabilities: null,

    setSession(token, user, companyId) {
      writeStored(TOKEN_KEY, token)
      if (companyId) writeStored(COMPANY_KEY, companyId)
      // The companies go too: the new token may be another person's.
      enter({ token, user, companies: [], activeCompanyId: companyId ?? null, ready: true }, { userChanged: true })
    },

    setMe(user, companies, suggestedCompanyId) {
      // This window's choice comes first: another window may have stored its own since.
      const chosen = firstMembership(companies, get().activeCompanyId, readStored(COMPANY_KEY), suggestedCompanyId)
      workFor(chosen, { user, companies }, user.id !== get().user?.id)
    },

    setUserName(name) {
      const { user } = get()
      if (user && user.name !== name) set({ user: { ...user, name } })
    },

    setServerCapabilities: (serverCapabilities) => set({ serverCapabilities }),

    setActiveCompany(companyId) {
      if (companyId !== get().activeCompanyId) workFor(companyId)
    },

    addCompany(membership) {
      // The membership event may have brought the company in before the answer did.
      const others = get().companies.filter((company) => company.id !== membership.id)
      workFor(membership.id, { companies: [...others, membership] })
    },

    removeCompany(companyId, nextCompanyId) {
      const companies = get().companies.filter((company) => company.id !== companyId)
      if (companies.length === get().companies.length) return false
      workFor(firstMembership(companies, nextCompanyId), { companies })
      return true
    },

    clear(cause = 'signed-out') {
      // Another window may have signed in since this one's token ran out.
      if (cause === 'signed-out' || readStored(TOKEN_KEY) === get().token) {
        writeStored(TOKEN_KEY, null)
        writeStored(COMPANY_KEY, null)
      }
      enter(
        { token: null, user: null, companies: [], activeCompanyId: null, serverCapabilities: null, ready: true },
        { userChanged: true, signedOut: cause === 'signed-out' },
      )
    },

    markReady: () => set({ ready: true }),
  }
})

export const getToken = () => useSession.getState().token
export const getUserId = () => useSession.getState().user?.id || null
export const getActiveCompanyId = () => useSession.getState().activeCompanyId
export const useUserId = () => useSession((session) => session.user?.id || null)

/** Returns a test of whether person and company are still those of this moment. */
export function rememberContext(): () => boolean {
  const epoch = useSession.getState().contextEpoch
  return () => useSession.getState().contextEpoch === epoch
}

/** Applies the loader's answer only if person and company stayed the same meanwhile. A failure passes through. */
export async function runIfContextUnchanged<Answer>(
  loader: () => Promise<Answer>,
  apply: (answer: Answer) => void,
): Promise<boolean> {
  const isUnchanged = rememberContext()
  const answer = await loader()
  if (!isUnchanged()) return false
  apply(answer)
  return true
}
