import { useCallback, useState } from 'react'
import { useLatest } from '../use-latest'
import { createMotionValue, type MotionValue, type Spring } from './motion-value'

const SHEET_SWIPE_SLOP_PX = 8
const SHEET_DISMISS_FRACTION = 1 / 3
const SHEET_DISMISS_VELOCITY = 500
export const SHEET_SPRING: Spring = { stiffness: 320, damping: 38, mass: 1 }
const PARALLAX = 0.3
/** A finger that has rested this long before it lifts is no longer flinging. */
const FLING_MEMORY_MS = 100

export const sheetTravel = () => window.innerWidth || 390

/**
 * Lets a sheet be swiped away to the right: spread `props` on it. `offset` is its distance from rest; whoever
 * shows the sheet springs the same value for its entrance and exit, which so starts where the finger left it.
 */
export function useSwipeBack(onDismiss: () => void) {
  const dismiss = useLatest(onDismiss)
  const [offset] = useState(createMotionValue)
  const ref = useCallback(
    (sheet: HTMLElement | null) => {
      if (!sheet) return
      sheet.style.touchAction = 'pan-y'
      const stopMoving = offset.follow((x) => moveTo(sheet, x))
      const stopListening = listenForSwipe(sheet, offset, () => dismiss.current())
      return () => {
        stopMoving()
        stopListening()
      }
    },
    [offset, dismiss],
  )
  return { offset, props: { ref } }
}

/** The `ref` of the layer under a sheet, which stands aside to the left for as long as it is `covered`. */
export function useParallaxX(offset: MotionValue, covered = true) {
  return useCallback(
    (layer: HTMLElement | null) => {
      if (!layer) return
      return offset.follow((x) => moveTo(layer, covered ? PARALLAX * (x - sheetTravel()) : 0))
    },
    [offset, covered],
  )
}

// At rest there is no translation at all: even one of 0 would capture what is fixed inside.
function moveTo(element: HTMLElement, x: number) {
  element.style.translate = x ? `${x}px` : ''
}

/** Wide code and tables need the sideways drag for themselves. */
const scrollsSideways = (box: EventTarget) =>
  box instanceof HTMLElement &&
  box.scrollWidth > box.clientWidth + 1 &&
  /auto|scroll/.test(getComputedStyle(box).overflowX)

function listenForSwipe(sheet: HTMLElement, offset: MotionValue, dismiss: () => void): () => void {
  let swipe: { x: number; y: number; lastX: number; lastAt: number; velocity: number; sideways: boolean } | undefined

  function start(event: TouchEvent) {
    const { touches, timeStamp } = event
    const touch = touches[0]
    if (!touch || touches.length > 1 || event.composedPath().some(scrollsSideways)) return
    const { clientX: x, clientY: y } = touch
    swipe = { x, y, lastX: x, lastAt: timeStamp, velocity: 0, sideways: false }
  }

  function move(event: TouchEvent) {
    const touch = event.touches[0]
    if (!swipe || !touch) return
    const [dx, dy] = [touch.clientX - swipe.x, touch.clientY - swipe.y]
    if (!swipe.sideways) {
      if (Math.max(Math.abs(dx), Math.abs(dy)) < SHEET_SWIPE_SLOP_PX) return
      if (Math.abs(dx) <= Math.abs(dy)) {
        swipe = undefined
        return
      }
      swipe.sideways = true
    }
    if (event.cancelable) event.preventDefault()
    // Only now does the finger take over from a spring: a mere tap would leave the sheet standing halfway.
    offset.set(Math.max(0, dx))
    const seconds = (event.timeStamp - swipe.lastAt) / 1000
    if (seconds > 0) swipe.velocity = (touch.clientX - swipe.lastX) / seconds
    swipe.lastX = touch.clientX
    swipe.lastAt = event.timeStamp
  }

  function end({ timeStamp }: TouchEvent) {
    const ended = swipe
    swipe = undefined
    if (!ended?.sideways) return
    const velocity = timeStamp - ended.lastAt > FLING_MEMORY_MS ? 0 : ended.velocity
    if (offset.get() > sheetTravel() * SHEET_DISMISS_FRACTION || velocity > SHEET_DISMISS_VELOCITY) dismiss()
    else if (offset.get() > 0) offset.springTo(0, SHEET_SPRING, velocity)
  }

  const listening = new AbortController()
  const passive = { passive: true, signal: listening.signal }
  sheet.addEventListener('touchstart', start, passive)
  sheet.addEventListener('touchmove', move, { ...passive, passive: false })
  sheet.addEventListener('touchend', end, passive)
  sheet.addEventListener('touchcancel', end, passive)
  return () => listening.abort()
}
