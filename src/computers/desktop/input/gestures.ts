// What fingers do on the picture and on the trackpad's pad. A touch that is left alone here goes on to the RFB
// client, which clicks where it lands.
import { IS_COARSE_POINTER } from '@/core/device/screen'
import type { SharedState } from '../session-state'
import type { RemotePointer } from './pointer'
import {
  clampTouchViewport,
  followTrackpadCursor,
  isZoomedIn,
  moveTrackpadPointer,
  type Point,
  pinchTouchViewport,
  snapTouchViewport,
} from './touch-rules'

type Surface = 'picture' | 'pad'

/** Each step says whether it has dealt with the event. */
interface Gesture {
  move(fingers: Point[]): boolean
  /** All fingers are up. */
  end(wasBrief: boolean): boolean
  /** One of two is up. */
  lift?(): void
}

const TAP_MS = 280
const TAP_AND_DRAG_MS = 300
const SLOP_PX = { trackpad: 6, pan: 10, pinch: 10, rightClick: 14 }
const SCROLL_STEP_PX = 12
const WHEEL_PER_PX = 2.4
const LEAVES_NATIVE_ZOOM = 0.82

const distance = (a: Point, b: Point) => Math.hypot(a.x - b.x, a.y - b.y)
const midpoint = (a: Point, b: Point) => ({ x: (a.x + b.x) / 2, y: (a.y + b.y) / 2 })

export class TouchGestures {
  private picture: HTMLElement | null = null
  private gesture: Gesture | null = null
  private beganAt = 0
  private tappedAt = -Infinity
  /** The drag lock is on only for as long as this finger stays. */
  private isTapDrag = false

  constructor(
    private readonly state: SharedState,
    private readonly pointer: RemotePointer,
  ) {}

  /** Returns its stop. */
  listen(element: HTMLElement, surface: Surface): () => void {
    const stop = new AbortController()
    if (surface === 'picture') this.picture = element
    else this.pointer.hasPad = true
    const onTouch = (event: TouchEvent) => {
      const isOnButton = (event.target as Element).closest('button')
      if (!this.state.now.mode || isOnButton || !this.handle(event, element, surface)) return
      if (event.cancelable) event.preventDefault()
      event.stopPropagation()
    }
    for (const type of IS_COARSE_POINTER ? (['touchstart', 'touchmove', 'touchend', 'touchcancel'] as const) : [])
      element.addEventListener(type, onTouch, { capture: true, passive: false, signal: stop.signal })
    return () => {
      stop.abort()
      if (surface === 'pad') this.pointer.hasPad = false
    }
  }

  private handle({ type, touches }: TouchEvent, element: HTMLElement, surface: Surface): boolean {
    const fingers = [...touches].map(({ clientX: x, clientY: y }) => ({ x, y }))
    const { gesture } = this
    if (type === 'touchmove') return gesture?.move(fingers) ?? false
    if (type === 'touchstart') {
      this.beganAt = performance.now()
      return this.begin(fingers, element.getBoundingClientRect(), surface)
    }
    if (fingers.length > 0) {
      gesture?.lift?.()
      return gesture !== null
    }
    this.gesture = null
    gesture?.lift?.()
    return gesture?.end(performance.now() - this.beganAt < TAP_MS) ?? false
  }

  private begin([first, second, third]: Point[], box: DOMRect, surface: Surface): boolean {
    const { mode, pointerMode, rightClickArmed, touchViewport } = this.state.now
    const isTrackpad = mode === 'control' && (surface === 'pad' || pointerMode === 'trackpad')
    if (!first || third) return this.gesture !== null
    if (second) this.gesture = this.twoFingers(first, second, surface, isTrackpad)
    else if (isTrackpad) this.gesture = this.trackpad(first, box)
    else if (mode === 'control' && rightClickArmed) this.gesture = this.rightClick(first)
    else {
      this.gesture = isZoomedIn(touchViewport) ? this.pan(first, box) : null
      return false
    }
    return true
  }

  private get pictureBox(): DOMRect {
    return this.picture?.getBoundingClientRect() ?? new DOMRect()
  }

  private endTapDrag(): void {
    if (this.isTapDrag) this.pointer.setDragging(false)
    this.isTapDrag = false
  }

  private trackpad(start: Point, box: DOMRect): Gesture {
    const { state, pointer } = this
    const followsTap = this.beganAt - this.tappedAt < TAP_AND_DRAG_MS && !state.now.dragging
    let last = start
    let moved = false
    return {
      move: ([finger = last]) => {
        if (!moved && distance(finger, start) < SLOP_PX.trackpad) return true
        if (!moved && followsTap) {
          this.isTapDrag = true
          pointer.setDragging(true)
        }
        const { cursor: before, touchViewport, trackpadSensitivity: sensitivity, frame } = state.now
        const step = { x: finger.x - last.x, y: finger.y - last.y }
        const cursor = moveTrackpadPointer(before, step, box, touchViewport.scale, { sensitivity, frame })
        state.set({
          cursor,
          trackpadUsed: true,
          touchViewport: followTrackpadCursor(touchViewport, cursor, this.pictureBox),
        })
        pointer.sendMove()
        moved = true
        last = finger
        return true
      },
      end: (wasBrief) => {
        const { rightClickArmed, dragging } = state.now
        if (moved) {
          pointer.sendMove(true)
          this.endTapDrag()
        } else if (wasBrief && rightClickArmed) {
          pointer.toggleRightClick()
          pointer.cursorClick(2)
        } else if (wasBrief && dragging) pointer.setDragging(false)
        else if (wasBrief) {
          this.tappedAt = performance.now()
          pointer.cursorClick(0)
        }
        return true
      },
    }
  }

  private rightClick(start: Point): Gesture {
    let moved = false
    return {
      move([finger = start]) {
        moved ||= distance(finger, start) > SLOP_PX.rightClick
        return true
      },
      end: () => {
        const canvas = this.state.client?.canvas.getBoundingClientRect()
        this.state.set({ rightClickArmed: false })
        if (!moved && canvas)
          this.pointer.click(2, { x: (start.x - canvas.x) / canvas.width, y: (start.y - canvas.y) / canvas.height })
        return true
      },
    }
  }

  private pan(start: Point, box: DOMRect): Gesture {
    const { scale, tx, ty } = this.state.now.touchViewport
    let moved = false
    return {
      move: ([finger = start]) => {
        if (!moved && distance(finger, start) >= SLOP_PX.pan) {
          moved = true
          this.state.client?.forgetTouches()
        }
        const shifted = { scale, tx: tx + finger.x - start.x, ty: ty + finger.y - start.y }
        if (moved) this.pointer.setViewport(clampTouchViewport(shifted, box))
        return moved
      },
      end: () => moved,
    }
  }

  /** A pinch, a scroll, or a tap for the right button. */
  private twoFingers(first: Point, second: Point, surface: Surface, isTrackpad: boolean): Gesture {
    const { state, pointer, pictureBox: box } = this
    const { touchViewport: viewport, mode, zoomed } = state.now
    const start = { spread: Math.max(12, distance(first, second)), middle: midpoint(first, second) }
    const mayScroll = mode === 'control' && (surface === 'pad' || (!isZoomedIn(viewport) && !zoomed))
    const inBox = ({ x, y }: Point) => ({ x: x - box.x, y: y - box.y })
    let scrolledTo = start.middle.y
    let [moved, scrolled, isOver] = [false, false, false]
    this.endTapDrag()
    state.client?.forgetTouches()

    return {
      move: ([a, b]) => {
        if (!a || !b || isOver) return true
        const [spread, middle] = [distance(a, b), midpoint(a, b)]
        const ratio = spread / start.spread
        moved ||= Math.max(Math.abs(spread - start.spread), Math.abs(middle.y - start.middle.y)) > SLOP_PX.pinch
        if (mayScroll && Math.abs(ratio - 1) < 0.1) {
          if (Math.abs(middle.y - scrolledTo) >= SCROLL_STEP_PX) {
            this.scroll(middle.y - scrolledTo, isTrackpad ? null : middle)
            scrolledTo = middle.y
            scrolled = true
          }
          if (scrolled) return true
        }
        if (surface === 'pad') return true
        isOver = zoomed && ratio < LEAVES_NATIVE_ZOOM
        if (isOver) pointer.toggleZoom()
        else pointer.setViewport(pinchTouchViewport(viewport, inBox(start.middle), inBox(middle), ratio, box))
        return true
      },
      lift() {
        isOver = true
        if (surface === 'picture') pointer.setViewport(snapTouchViewport(state.now.touchViewport))
      },
      end(wasBrief) {
        if (wasBrief && isTrackpad && !moved && !scrolled) pointer.cursorClick(2)
        return true
      },
    }
  }

  /** At a point of the screen, or at the trackpad's cursor. */
  private scroll(dy: number, at: Point | null): void {
    const wheel = at && new WheelEvent('wheel', { clientX: at.x, clientY: at.y, deltaY: -dy * WHEEL_PER_PX })
    if (wheel) this.state.client?.canvas.dispatchEvent(wheel)
    else this.pointer.scroll(dy)
  }
}
