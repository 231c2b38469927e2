// @vitest-environment happy-dom
import { expect, onTestFinished, test, vi } from 'vitest'
import type { RfbClient } from '../rfb-client'
import { type SessionState, SharedState } from '../session-state'
import { TouchGestures } from './gestures'
import { RemotePointer } from './pointer'

vi.mock('@/core/device/screen', () => ({ IS_COARSE_POINTER: true }))

/** Milliseconds to wait, or how far down each finger is now. The fingers stand 100 px apart. */
type Step = number | number[]

test.each<[string, Step[], string, Partial<SessionState>?]>([
  ['a tap clicks', [[0], [5], 200, []], '0 1 0'],
  ['a long touch does not', [[0], 280, []], ''],
  ['a tap and a slide drag', [[0], [], 100, [0], [20], []], '0 1 0 1 1 1 0'],
  ['a later slide only moves', [[0], [], 300, [0], [20], []], '0 1 0 0 0'],
  ['two fingers tap the right button', [[0], [0, 0], [0], []], '0 4 0'],
  ['but not in direct mode', [[0], [0, 0], [0], []], '', { pointerMode: 'direct' }],
  ['two fingers scroll', [[0], [0, 0], [15, 15], [0, 0], []], '8 0 16 0'],
  ['an armed touch is a right click', [[0], []], '0 4 0', { pointerMode: 'direct', rightClickArmed: true }],
  ['a watcher sends nothing', [[0], []], '', { mode: 'view' }],
])('%s', (_, steps, sent, facts) => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const masks: number[] = []
  const box = document.createElement('div')
  const state = new SharedState({ computerId: 'pc' })
  const sendRemotePointer = (_: unknown, mask: number) => masks.push(mask)
  state.client = { canvas: box, sendRemotePointer, forgetTouches() {} } as unknown as RfbClient
  state.set({ mode: 'control', ...facts })
  new TouchGestures(state, new RemotePointer(state)).listen(box, 'picture')

  let down = 0
  for (const step of [...steps, 1000]) {
    if (typeof step === 'number') {
      vi.advanceTimersByTime(step)
      continue
    }
    const type = step.length === down ? 'touchmove' : step.length > down ? 'touchstart' : 'touchend'
    const touches = step.map((clientY, finger) => ({ clientX: 100 * finger, clientY }))
    box.dispatchEvent(Object.assign(new Event(type), { touches }))
    down = step.length
  }
  expect(masks.join(' ')).toBe(sent)
})
