// @vitest-environment happy-dom
import { act, cleanup, renderHook } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { BackoffPoller } from './backoff-poller'
import { useLocale } from './i18n'
import { usePagedResource } from './paged-resource'
import { requestKeyFor } from './request-key'
import { useResource } from './resource'
import { useSession } from './session/session'
import { ApiError } from './transport/api-error'

const listeners = vi.hoisted(() => new Map<() => void, string[]>())
vi.mock('./transport/events', () => ({
  onEvent: (types: string | string[], listener: () => void) =>
    listeners.set(listener, [types].flat()) && (() => listeners.delete(listener)),
}))

const pass = (milliseconds: number) => act(() => vi.advanceTimersByTimeAsync(milliseconds))
const after = (milliseconds: number) => new Promise((resolve) => setTimeout(resolve, milliseconds))
function announce(type = 'message.new') {
  for (const [listener, types] of listeners) if (types.includes(type)) listener()
}
function setVisibility(state: DocumentVisibilityState) {
  vi.spyOn(document, 'visibilityState', 'get').mockReturnValue(state)
  document.dispatchEvent(new Event('visibilitychange'))
}

beforeEach(() => void vi.useFakeTimers({ now: 0 }))
afterEach(() => {
  cleanup()
  vi.useRealTimers()
})

test("an earlier key's or company's answer is never shown, not even for one drawing", async () => {
  const shown = new Set<string>()
  const { rerender, result } = renderHook(
    (key: string) => {
      const company = useSession((session) => session.activeCompanyId)
      const resource = useResource(key, () => after(key === 'slow' ? 500 : 10).then(() => `${key} ${company}`))
      if (resource.data) shown.add(`${resource.data} under ${key} ${company}`)
      return resource
    },
    { initialProps: 'slow' },
  )
  rerender('quick')
  await pass(1000)
  act(() => void result.current.reload())
  act(() => useSession.getState().setActiveCompany('B'))
  expect(result.current).toMatchObject({ data: null, loading: true })
  await pass(1000)
  expect([...shown]).toEqual(['quick null under quick null', 'quick B under quick B'])
})

test('a slow answer never replaces that of a later load', async () => {
  const loader = vi
    .fn(() => after(10).then(() => 'later'))
    .mockImplementationOnce(() => after(500).then(() => 'earlier'))
  const { result } = renderHook(() => useResource('key', loader))
  act(() => void result.current.reload())
  await pass(1000)
  expect(result.current.data).toBe('later')
})

test.each([
  [true, 3],
  [false, 2],
])('"hello" repeats a failed load at once, and a good one calmly if wanted (%s)', async (refreshOnHello, loads) => {
  const loader = vi.fn(async () => 'here').mockRejectedValueOnce(new ApiError('Busy', 503, 'restarting'))
  const { result } = renderHook(() => useResource('key', loader, { refreshOnHello }))
  await pass(0)
  expect(result.current).toMatchObject({ error: 'Busy', status: 503, code: 'restarting' })
  announce('hello')
  await pass(0)
  expect(result.current).toMatchObject({ data: 'here', error: null, status: undefined })
  announce('hello')
  await pass(9000)
  expect(loader).toHaveBeenCalledTimes(2)
  await pass(3000)
  expect(loader).toHaveBeenCalledTimes(loads)
})

test.each(['Failed to fetch', 'Load failed', 'Failed to fetch dynamically imported module: http://host/a.js'])(
  '"%s" is told in the reader’s language',
  async (message) => {
    await useLocale.getState().setLocale('zh-CN')
    const { result } = renderHook(() => useResource('key', () => Promise.reject(new TypeError(message))))
    await pass(0)
    expect(result.current.error).toContain('连不上服务器')
    await act(() => useLocale.getState().setLocale('en'))
    expect(result.current.error).toContain("Can't reach the server")
  },
)

test('events refresh once, at a calm pace, never while hidden; a failure keeps the data', async () => {
  const starts: number[] = []
  const loader = async () => (starts.push(Date.now()) > 1 ? Promise.reject(new Error('down')) : 'first')
  const { result } = renderHook(() => useResource('key', loader, { refreshOn: ['message.new'], jitterMs: 0 }))
  await pass(2000)
  announce()
  announce()
  await pass(20_000)
  setVisibility('hidden')
  announce()
  await pass(20_000)
  setVisibility('visible')
  await pass(20_000)
  expect(starts).toEqual([0, 10_000, 42_000])
  expect(result.current).toMatchObject({ data: 'first', error: 'down', loading: false })
})

test.each([
  ['may have arrived', { status: 503 }, 0, 0, true],
  ['got no answer', new TypeError('Failed to fetch'), 0, 59_999, true],
  ['got no answer a minute ago', new TypeError('Failed to fetch'), 0, 60_000, false],
  ['got no answer after a long upload', new TypeError('Failed to fetch'), 90_000, 59_999, true],
  ['was refused', { status: 409 }, 0, 0, false],
])('a create that %s', (name, error, took, later, sameId) => {
  const first = requestKeyFor('board', { name })
  vi.advanceTimersByTime(took)
  first.fail(error)
  vi.advanceTimersByTime(later)
  expect(requestKeyFor('board', { name }).requestId === first.requestId).toBe(sameId)
})

test('a poller backs off through failures, rests while hidden, and ends on "stop"', async () => {
  const runs: number[] = []
  const poller = BackoffPoller({
    run: async () => (runs.push(Date.now()) < 5 ? Promise.reject(new Error('down')) : 'stop'),
  })
  poller.start()
  await pass(11_000)
  poller.setVisible(false)
  await pass(49_000)
  poller.setVisible(true)
  await pass(100_000)
  expect([runs, poller.running]).toEqual([[2000, 5000, 10_000, 60_000, 73_000], false])
})

test('pages that are loaded stay when the next one fails, and a reconnect goes on from them', async () => {
  const load = vi.fn(async (last: number | undefined) => (last ?? 0) + 1)
  const { result, rerender } = renderHook((key) => usePagedResource(key, load, (last) => last < 5), {
    initialProps: 'key',
  })
  await pass(0)
  act(() => result.current.loadMore())
  await pass(0)
  load.mockRejectedValueOnce(new ApiError('Busy', 503))
  act(() => result.current.loadMore())
  await pass(0)
  expect(result.current).toMatchObject({ data: [1, 2], error: 'Busy' })
  announce('hello')
  await pass(0)
  expect(result.current).toMatchObject({ data: [1, 2, 3], error: null })
  for (const key of ['other', 'key']) {
    rerender(key)
    await pass(0)
    expect(result.current.data).toEqual([1])
  }
})

test('whoever waits for a reload waits for the one that overtakes it, too', async () => {
  const delays = [10, 10, 500]
  const { result } = renderHook(() => useResource('key', () => after(delays.shift() ?? 0).then(() => delays.length)))
  await pass(10)
  const ended = vi.fn()
  act(() => void result.current.reload().then(ended))
  act(() => void result.current.reload())
  await pass(400)
  expect(ended).not.toHaveBeenCalled()
  await pass(100)
  expect([ended.mock.calls.length, result.current.data]).toEqual([1, 0])
})

test('an answer that is newer than a load on its way ends the wait for it', async () => {
  const { result } = renderHook(() => useResource('key', () => after(10).then(() => 'loaded')))
  const ended = vi.fn()
  act(() => void result.current.reload().then(ended))
  act(() => result.current.replace('answered'))
  await pass(10)
  expect([ended.mock.calls.length, result.current.data]).toEqual([1, 'answered'])
})
