// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import type { DesktopState } from '@/core/api/computers/desktops'
import { extendedApi } from '@/core/api/extended'
import { getActiveCompanyId, useSession } from '@/core/session/session'
import type { DirectChannel } from '../channels/direct-channel'
import { type DirectAttempt, openDirectChannel } from '../channels/open-channel'
import { DesktopSession } from './desktop-session'
import { KeyOrder } from './input/keys'
import type { RfbListener } from './rfb-client'

let clients: FakeClient[]

class FakeClient {
  canvas = document.createElement('canvas')
  close = vi.fn()
  sendKey = vi.fn()
  keys = new KeyOrder({ sendKey() {} })
  applyZoomMode() {}
  hideLocalCursor() {}
  translateKeys = () => () => {}

  constructor(
    _host: HTMLElement,
    readonly transport: unknown,
    readonly listener: RfbListener,
  ) {
    clients.push(this)
    queueMicrotask(listener.onReady)
  }
}

vi.mock('./rfb-module', () => ({ loadRfbModule: async () => ({ RfbClient: FakeClient }) }))
vi.mock('../channels/open-channel', () => ({ openDirectChannel: vi.fn() }))
vi.mock('@/core/api/computers/desktops')

const api = vi.mocked(extendedApi)
const pass = (milliseconds = 0) => vi.advanceTimersByTimeAsync(milliseconds)
const heldBy = (controllerUserId: string | null, epoch: number): DesktopState => ({
  control: { controller: controllerUserId ? 'human' : 'agent', controllerUserId, epoch },
  watchers: [],
  lastChange: { reason: 'taken_over', byName: 'Ann' },
})
const grant = { sessionId: 's', ticket: 't', iceServers: [], path: '/relay' }

function hidePage(hidden: boolean) {
  Object.defineProperty(document, 'hidden', { value: hidden, configurable: true })
  document.dispatchEvent(new Event('visibilitychange'))
}

function later<Value>() {
  let resolve = (_: Value) => {}
  const promise = new Promise<Value>((settle) => {
    resolve = settle
  })
  return { promise, resolve }
}

async function watch() {
  const session = new DesktopSession({ computerId: 'pc' }, { userId: 'me', keepWatching: true })
  session.connection.host = document.createElement('div')
  onTestFinished(session.start())
  session.view()
  await pass()
  return session
}

beforeEach(() => {
  vi.useFakeTimers()
  vi.resetAllMocks()
  vi.spyOn(console, 'warn').mockReturnValue()
  clients = []
  hidePage(false)
  vi.mocked(openDirectChannel).mockResolvedValue({ channel: null, reason: 'timeout' })
  api.desktop.mockResolvedValue(heldBy(null, 0))
  api.desktopSession.mockResolvedValue(grant)
  api.desktopUpgrade.mockResolvedValue({ upgraded: true })
  for (const unheeded of [api.desktopThumbnail, api.desktopOutcome, api.desktopApps])
    unheeded.mockRejectedValue(new Error('offline'))
})
afterEach(() => void vi.useRealTimers())

test.each<[DirectAttempt['reason'], boolean, number, string | null]>([
  ['timeout', true, 2, null],
  ['error', true, 3, null],
  ['unavailable', false, 1, 'unavailable'],
  ['timeout', false, 1, 'unreachable'],
])(
  'after "%s", with the relay %s, it has asked for %d sessions and failed: %s',
  async (reason, relay, count, failed) => {
    vi.mocked(openDirectChannel).mockResolvedValue({ channel: null, reason })
    api.desktopSession.mockResolvedValue({ ...grant, relay })
    const { state } = await watch()
    expect(state.now).toMatchObject({ failed, connecting: null, mode: failed ? null : 'view' })
    expect(api.desktopSession).toHaveBeenCalledTimes(count)
    expect(api.desktopOutcome.mock.lastCall?.[2]).toMatchObject({ reason, public: false })
  },
)

test('rules 1 and 2: control comes and goes in place, and an old answer cannot take it away', async () => {
  const session = await watch()
  const old = later<DesktopState>()
  api.desktop.mockReturnValueOnce(old.promise).mockResolvedValue(heldBy('me', 1))
  await pass(3000)
  api.desktopControl.mockResolvedValue(heldBy('me', 1))
  await session.takeControlOnly()
  await pass()
  old.resolve(heldBy(null, 0))
  await pass()
  expect(session.state.now).toMatchObject({ mine: true, mode: 'control', notice: null })

  api.desktop.mockResolvedValue(heldBy('ann', 2))
  await pass(3000 + 7000)
  expect(session.state.now).toMatchObject({ mode: 'view', notice: 'Ann接管了这台电脑，你现在只能看。' })
  expect(clients).toHaveLength(1)

  api.desktopControl.mockRejectedValue(new Error('forbidden (403)'))
  await expect(session.takeControlOnly()).rejects.toThrow('forbidden')
  await expect(session.release()).rejects.toThrow('forbidden')
  expect(session.state.now).toMatchObject({ mode: 'view', error: '你没有查看这台电脑的权限。', busy: false })
})

test('rule 3: a second loss within 30 s waits for the person', async () => {
  const session = await watch()
  async function cutAfter(milliseconds: number) {
    await pass(milliseconds)
    clients.at(-1)?.listener.onEnded()
    await pass()
    return session.state.now.failed ?? session.state.now.mode
  }
  expect([await cutAfter(0), await cutAfter(30_000), await cutAfter(29_000)]).toEqual(['view', 'view', 'dropped'])
  session.retry()
  expect(await cutAfter(0)).toBe('view')
})

test('rule 4: only a watched picture rests, after 30 s', async () => {
  const { state } = await watch()
  hidePage(true)
  await pass(29_000)
  expect(state.now.mode).toBe('view')
  await pass(2000)
  expect([state.now.mode, clients[0]?.close.mock.calls.length]).toEqual([null, 1])
  api.desktop.mockResolvedValue(heldBy('me', 1))
  hidePage(false)
  await pass()
  hidePage(true)
  await pass(60_000)
  expect([state.now.mode, clients.length]).toEqual(['control', 2])
})

test('rule 5: closed while connecting or reconnecting, nothing comes back', async () => {
  const attempt = later<DirectAttempt>()
  vi.mocked(openDirectChannel).mockReturnValueOnce(attempt.promise)
  const session = await watch()
  session.disconnect()
  const close = vi.fn()
  attempt.resolve({ channel: { close } as unknown as DirectChannel, reason: 'connected' })
  await pass()
  expect([clients.length, close.mock.calls.length]).toEqual([0, 1])

  session.view()
  await pass()
  clients[0]?.listener.onEnded()
  session.disconnect()
  await pass(60_000)
  expect(session.state.now).toMatchObject({ mode: null, connecting: null, reconnecting: false, failed: null })
  expect(clients).toHaveLength(1)
})

test('it gives the whole desktop back: in the company that it leaves, and from an application on its way', async () => {
  const answer = { apps: [], capabilities: { singleApp: true, dynamicResize: false } }
  const asked: unknown[] = []
  api.desktopSetTarget.mockImplementation(async (_, target) => {
    asked.push([getActiveCompanyId(), target.kind])
    return { ...answer, target }
  })
  useSession.setState({ activeCompanyId: 'old' })
  const session = new DesktopSession({ computerId: 'pc' }, { userId: 'me' })
  const stop = session.start()
  await session.apps.selectTarget({ kind: 'app', appId: 'notes' })
  useSession.getState().setActiveCompany('new')
  void session.apps.selectTarget({ kind: 'app', appId: 'mail' })
  stop()
  await pass()
  expect(asked).toEqual([
    ['old', 'app'],
    ['old', 'desktop'],
    ['new', 'app'],
    ['new', 'desktop'],
  ])
})
