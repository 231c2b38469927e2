import { type MouseEvent, type TouchEvent, useEffect, useRef } from 'react'
import { hapticLight, hapticMedium } from '@/core/device/haptics'
import type { Point } from '../layers/placement'
import { useLatest } from '../use-latest'
import { MOVE_TOLERANCE_PX } from './constants'

const LONG_PRESS_MS = 450

interface Press extends Point {
  outcome: 'tap' | 'long' | 'moved'
  timer: ReturnType<typeof setTimeout>
}

/**
 * Handlers that tell a tap from a long press (or a right click). A touch that they have answered makes no
 * click, so the element may also have an `onClick` for mouse and keyboard.
 */
export function useLongPress(onLongPress: (point: Point) => void, onTap?: () => void) {
  const latest = useLatest(onLongPress)
  const press = useRef<Press | null>(null)
  useEffect(() => () => clearTimeout(press.current?.timer), [])

  function decide(outcome: Press['outcome']): boolean {
    if (press.current?.outcome !== 'tap') return false
    clearTimeout(press.current.timer)
    press.current.outcome = outcome
    return true
  }

  function forget() {
    clearTimeout(press.current?.timer)
    press.current = null
  }

  return {
    onTouchStart({ touches }: TouchEvent) {
      forget()
      const touch = touches[0]
      if (!touch || touches.length > 1) return
      const point = { x: touch.clientX, y: touch.clientY }
      const timer = setTimeout(() => {
        decide('long')
        hapticMedium()
        latest.current(point)
      }, LONG_PRESS_MS)
      press.current = { ...point, outcome: 'tap', timer }
    },
    onTouchMove({ touches }: TouchEvent) {
      const [touch, start] = [touches[0], press.current]
      if (!touch || !start) return
      const travel = Math.max(Math.abs(touch.clientX - start.x), Math.abs(touch.clientY - start.y))
      if (travel > MOVE_TOLERANCE_PX) decide('moved')
    },
    onTouchEnd(event: TouchEvent) {
      const outcome = press.current?.outcome
      forget()
      const answered = outcome === 'long' || (outcome && onTap)
      // The click that follows would land on whatever has just opened under the finger.
      if (answered && event.cancelable) event.preventDefault()
      if (outcome !== 'tap' || !onTap) return
      hapticLight()
      onTap()
    },
    onTouchCancel: forget,
    onContextMenu(event: MouseEvent) {
      event.preventDefault()
      // Android reports a held finger as a context menu too, shortly before or after the timer.
      if (!press.current || decide('long')) onLongPress({ x: event.clientX, y: event.clientY })
    },
  }
}
