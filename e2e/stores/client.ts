// The real stores, transport and socket without a browser, against the real server.
import { afterEach, beforeEach, expect, vi } from 'vitest'
import { WebSocket } from 'ws'
import type { ApiMessage } from '@/core/api/chat/messages'
import { companies, people, type SignedIn, startTestServer, type TestServer } from '../../server/testing'

export const ME = people.owner.id

export let server: TestServer
/** The same person, on another device. */
export let otherDevice: SignedIn

/** A browser shrugs at the error of a socket that is closed while it opens; in Node it would end the run. */
class PageSocket extends WebSocket {
  constructor(address: string) {
    super(address)
    this.on('error', () => {})
  }
}

/** As in a browser, the stored keys are the object's own. */
let device: Record<string, string>
const STORAGE = {
  getItem: (key: string) => device[key] ?? null,
  setItem: (key: string, value: string) => Reflect.set(device, key, value),
  removeItem: (key: string) => delete device[key],
}
let closePage = () => {}

beforeEach(async () => {
  server = await startTestServer()
  otherDevice = await server.signIn(people.owner.email, companies.songjian)
  device = Object.create(STORAGE)
  vi.stubEnv('SERVER_ORIGIN', server.url)
  vi.stubGlobal('WebSocket', PageSocket)
  vi.stubGlobal('localStorage', device)
  for (const channel of ['info', 'warn'] as const) vi.spyOn(console, channel).mockImplementation(() => {})
})

afterEach(async () => {
  closePage()
  await server.stop()
  vi.restoreAllMocks()
})

export const keptOnDevice = () => Object.values(device).join()

export const until = (check: () => void) => vi.waitFor(check, { timeout: 8000, interval: 10 })

export const storedMessages = (conversationId: string, limit = 500) =>
  otherDevice.get<ApiMessage[]>(`/conversations/${conversationId}/messages?limit=${limit}`)

async function freshModules() {
  vi.resetModules()
  return {
    ...(await import('@/core/i18n')),
    ...(await import('@/core/session/session')),
    ...(await import('@/core/transport/socket')),
    ...(await import('@/core/transport/events')),
    ...(await import('@/core/stores/app')),
    ...(await import('@/core/stores/messages')),
    ...(await import('@/core/stores/conversations')),
    ...(await import('@/core/stores/conversations-sync')),
    ...(await import('@/core/stores/participants')),
    ...(await import('@/core/stores/whispers')),
    ...(await import('@/core/chat/message')),
    ...(await import('@/core/chat/delivery')),
    ...(await import('@/core/chat/toggle-reaction')),
    ...(await import('@/core/chat/link-previews')),
    ...(await import('@/core/navigation/openers')),
  }
}

/** Loads the page anew: only what is on the device outlives the page before. */
export async function loadPage(conversationId?: string, email = people.owner.email) {
  closePage()
  const page = await freshModules()
  const session = page.useSession.getState()
  await page.loadCatalogue('en')
  closePage = () => {
    page.ws.close()
    // As in a page that is gone, no late answer or timer finds its context.
    page.useSession.setState({ contextEpoch: -1, user: null })
  }

  function startStores() {
    page.startMessagesSync()
    page.startParticipantsSync()
    page.startConversationsSync()
    page.startWhispersSync()
  }

  async function signIn(as: string) {
    const caller = await server.signIn(as)
    const me = await caller.get<{
      user: Parameters<typeof session.setMe>[0]
      companies: Parameters<typeof session.setMe>[1]
    }>('/auth/me')
    const greeted = new Promise((resolve) => page.ws.on(resolve))
    session.setSession(caller.token, page.PLACEHOLDER_USER, companies.songjian)
    session.setMe(me.user, me.companies, null)
    await greeted
    startStores()
    await until(() =>
      expect([page.useConversations, page.useParticipants].map((store) => store.getState().loaded)).not.toContain(
        false,
      ),
    )
  }

  function open(id: string) {
    page.useApp.getState().selectConversation(id)
    page.markConversationRead(id)
    return page.useMessages.getState().loadConversation(id)
  }

  function switchCompany(companyId: string) {
    session.setActiveCompany(companyId)
    startStores()
  }

  await signIn(email)
  if (conversationId) await open(conversationId)
  return { ...page, signIn, open, switchCompany }
}

export type Page = Awaited<ReturnType<typeof loadPage>>

/** Nothing gets through until the returned function is called. */
export async function goOffline(page: Page): Promise<() => void> {
  const outage = server.intercept('*', { drop: 'before' })
  server.cutSockets(ME)
  await until(() => expect(page.ws.isOpen()).toBe(false))
  return () => outage.release()
}
