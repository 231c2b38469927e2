// What must never break:
// 1. A list opens at its newest message.
// 2. While the reader is at the bottom it stays there, whatever grows: a message, a picture, the composer.
// 3. Once the reader has left the bottom, only the reader moves it: by scrolling, sending, jumping or searching.
import { prefersReducedMotion } from '@/core/device/motion'
import { clamp } from '@/core/rules/values'

/** Scroll heights are rounded and positions are not. */
const ROUNDING_PX = 1.5
/** A reader on the way down has arrived this early, or a growing answer would stay one line ahead for ever. */
const ARRIVAL_PX = 24
const GLIDE_MS = 240
/** The rows at a journey's end are measured only once they are drawn, which moves the end. */
const SETTLING_FRAMES = 3

/**
 * Moves a list by itself rather than through the virtualizer, whose smooth scrolling draws every row on the way
 * and whose plain scrolling holds on to its target for as long as any row keeps growing.
 */
export function createScrollPosition(element: () => HTMLElement | null, onFollowing: (following: boolean) => void) {
  let following = true
  let knownTop = 0
  let knownPlace = { bottom: 0, height: 0 }
  let frame = 0

  const endOf = (box: HTMLElement) => box.scrollHeight - box.clientHeight

  function follow(on: boolean) {
    if (on !== following) onFollowing(on)
    following = on
  }

  function moveTo(box: HTMLElement, top: number) {
    box.scrollTop = top
    knownTop = box.scrollTop
  }

  function stop() {
    cancelAnimationFrame(frame)
    frame = 0
  }

  /** `target` is asked anew for every frame. At most the last screenful of the way is shown. */
  function travel(target: (box: HTMLElement) => number, smooth: boolean) {
    const box = element()
    if (!box) return
    stop()
    const goal = () => Math.max(0, Math.min(endOf(box), target(box)))
    const way = clamp(goal() - box.scrollTop, -box.clientHeight, box.clientHeight)
    const arrival = performance.now() + (smooth && !prefersReducedMotion() ? GLIDE_MS : 0)
    let settling = SETTLING_FRAMES
    const step = () => {
      const left = Math.max(0, arrival - performance.now()) / GLIDE_MS
      const top = goal()
      follow(endOf(box) - top <= ROUNDING_PX)
      moveTo(box, top - way * left ** 3)
      frame = left > 0 || settling-- > 0 ? requestAnimationFrame(step) : 0
    }
    step()
  }

  function keepAtBottom() {
    const box = element()
    if (box && following && !frame) moveTo(box, box.scrollHeight)
  }

  return {
    isFollowing: () => following,
    travel,
    stop,
    keepAtBottom,

    /** What opens or closes above the list takes room from its top, and leaves the rows where they are being read. */
    noteResize() {
      const box = element()
      if (!box) return
      const { bottom, height } = box.getBoundingClientRect()
      const taken = Math.abs(bottom - knownPlace.bottom) < 1 ? knownPlace.height - height : 0
      knownPlace = { bottom, height }
      if (following) keepAtBottom()
      else if (taken && !frame) moveTo(box, box.scrollTop + taken)
    },

    toBottom(smooth: boolean) {
      if (smooth && !following) return travel(endOf, true)
      stop()
      follow(true)
      keepAtBottom()
    },

    /** Being far from the bottom says nothing: the list may have grown since. Only moving away from it does. */
    noteScroll() {
      const box = element()
      if (!box || frame) return
      const moved = box.scrollTop - knownTop
      const below = endOf(box) - box.scrollTop
      knownTop = box.scrollTop
      if (below <= (moved > 0 ? ARRIVAL_PX : ROUNDING_PX)) follow(true)
      else if (moved < 0) follow(false)
    },
  }
}
