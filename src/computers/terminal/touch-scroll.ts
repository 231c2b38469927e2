const TERMINAL_LINE_STEP_PX = 18
const DRAG_PX = 3
const FLING_MIN_PX_PER_MS = 0.15
const FRAME_MS = 16
const FLING_DECAY = 0.9
const FLING_ENDS_PX = 1.2

/** Turns a finger's travel, and its fling, into whole lines; below zero is towards older ones. */
export function scrollByTouch(element: HTMLElement, scroll: (lines: number) => void, signal: AbortSignal): void {
  let touch = { y: 0, time: 0, velocity: 0, isDrag: false }
  let travelled = 0
  let frame = 0

  function travel(pixels: number) {
    travelled += pixels
    const lines = Math.trunc(travelled / TERMINAL_LINE_STEP_PX)
    travelled -= lines * TERMINAL_LINE_STEP_PX
    if (lines) scroll(lines)
  }
  function fling(speed: number) {
    if (Math.abs(speed) < FLING_ENDS_PX || signal.aborted) return
    travel(speed)
    frame = requestAnimationFrame(() => fling(speed * FLING_DECAY))
  }

  function start({ touches, timeStamp }: TouchEvent) {
    if (touches.length !== 1 || !touches[0]) return
    cancelAnimationFrame(frame)
    travelled = 0
    touch = { y: touches[0].clientY, time: timeStamp, velocity: 0, isDrag: false }
  }
  function move(event: TouchEvent) {
    if (event.touches.length !== 1 || !event.touches[0]) return
    const y = event.touches[0].clientY
    const pixels = touch.y - y
    const velocity = touch.velocity * 0.6 + (pixels / Math.max(1, event.timeStamp - touch.time)) * 0.4
    touch = { y, time: event.timeStamp, velocity, isDrag: touch.isDrag || Math.abs(pixels) > DRAG_PX }
    travel(pixels)
    if (!touch.isDrag) return
    event.preventDefault()
    // The emulator scrolls by touch too, and would add its own lines to these.
    event.stopPropagation()
    element.querySelector('textarea')?.blur()
  }
  function end() {
    travelled = 0
    if (touch.isDrag && Math.abs(touch.velocity) >= FLING_MIN_PX_PER_MS)
      frame = requestAnimationFrame(() => fling(touch.velocity * FRAME_MS * FLING_DECAY))
  }

  element.addEventListener('touchstart', start, { passive: true, signal })
  element.addEventListener('touchmove', move, { passive: false, signal })
  element.addEventListener('touchend', end, { passive: true, signal })
}
