// @vitest-environment happy-dom
import { act, cleanup, renderHook } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { BackoffPoller } from './backoff-poller'
import { requestKeyFor } from './request-key'
import { useResource } from './resource'
import { useSession } from './session/session'

const listeners = vi.hoisted(() => new Set<() => void>())
vi.mock('./transport/events', () => ({
  onEvent: (_: unknown, listener: () => void) => listeners.add(listener) && (() => listeners.delete(listener)),
}))

const pass = (milliseconds: number) => act(() => vi.advanceTimersByTimeAsync(milliseconds))
const after = (milliseconds: number) => new Promise((resolve) => setTimeout(resolve, milliseconds))
function announce() {
  for (const listener of listeners) listener()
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
  act(() => result.current.reload())
  act(() => useSession.getState().setActiveCompany('B'))
  expect(result.current).toMatchObject({ data: null, loading: true })
  await pass(1000)
  expect([...shown]).toEqual(['quick null under quick null', 'quick B under quick B'])
})

test('events refresh once, at a calm pace, never while hidden; a failure keeps the data', async () => {
  const starts: number[] = []
  const loader = async () => (starts.push(Date.now()) > 1 ? Promise.reject(new Error('down')) : 'first')
  const { result } = renderHook(() => useResource('key', loader, { refreshOn: ['hello'], jitterMs: 0 }))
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
  ['may have arrived', { status: 503 }, 0, true],
  ['got no answer', new TypeError('Failed to fetch'), 59_999, true],
  ['got no answer a minute ago', new TypeError('Failed to fetch'), 60_000, false],
  ['was refused', { status: 409 }, 0, false],
])('a create that %s', (name, error, later, sameId) => {
  const first = requestKeyFor('board', { name })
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
