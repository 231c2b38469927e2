import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { useLongPress } from './long-press'
import { useSwipeBack } from './swipe-back'

beforeEach(() => {
  vi.useFakeTimers()
  vi.stubGlobal('innerWidth', 390)
})
afterEach(() => {
  cleanup()
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

/** Milliseconds to wait, a point to move to, or the browser's own context menu. */
type Step = number | [x: number, y: number] | 'menu'

/** What one touch, from (0, 0) through these steps, amounts to. */
function outcomeOf(steps: Step[]): string[] {
  const heard: string[] = []
  const hear = (what: string) => () => heard.push(what)
  function Sheet() {
    return <button type="button" {...useLongPress(hear('long'), hear('tap'))} {...useSwipeBack(hear('back')).props} />
  }
  render(<Sheet />)
  const sheet = screen.getByRole('button')
  function touch(type: string, [clientX, clientY] = [0, 0]) {
    const event = Object.assign(new Event(type, { bubbles: true }), { touches: [{ clientX, clientY }] })
    fireEvent(sheet, Object.defineProperty(event, 'timeStamp', { value: Date.now() }))
  }

  touch('touchstart')
  for (const step of steps) {
    if (step === 'menu') fireEvent.contextMenu(sheet)
    else if (typeof step === 'number') vi.advanceTimersByTime(step)
    else touch('touchmove', step)
  }
  touch('touchend')
  vi.advanceTimersByTime(1000)
  return heard
}

test.each<[string, Step[], string[]]>([
  ['a short touch that trembles is a tap', [449, [7, 7]], ['tap']],
  ['a long press is no tap', [450], ['long']],
  ['a context menu after the timer is the same press', [450, 'menu'], ['long']],
  ['a context menu before the timer is the same press', [400, 'menu', 100], ['long']],
  ['a touch that starts to scroll stays a scroll', [[5, 11], 500, [300, 11]], []],
  ['a slow swipe short of a third springs back', [400, [120, 0]], []],
  ['a slow swipe beyond a third dismisses', [400, [131, 0]], ['back']],
  ['a short fling dismisses', [100, [20, 0], 50, [50, 0]], ['back']],
  ['a fling that came to rest does not', [100, [20, 0], 50, [50, 0], 300], []],
])('%s', (_, steps, outcome) => expect(outcomeOf(steps)).toEqual(outcome))
