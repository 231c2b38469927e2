// The pointer that a touch screen steers, and the two zooms. A mouse goes through the RFB client by itself.
import { IS_COARSE_POINTER } from '@/core/device/screen'
import { type PointerMode, preferences, type TrackpadPadMode } from '../preferences'
import type { SharedState } from '../session-state'
import { IDENTITY_VIEWPORT, isScaled, type Point, type TouchViewport } from './touch-rules'

const Mask = { none: 0, left: 1, right: 4, wheelUp: 8, wheelDown: 16 }
const MOVE_EVERY_MS = 16
const PRESS_MS = 28
const PULSE_MS = 240
/** A phone's layout goes on moving for a while after a zoom. */
const SETTLE_MS = [80, 240]

export class RemotePointer {
  /** The trackpad's pad is on the screen. */
  hasPad = false
  private movedAt = -Infinity
  private clicks = 0
  private finishClick: (() => void) | null = null

  constructor(private readonly state: SharedState) {}

  followMode(): void {
    const { client, now } = this.state
    if (now.mode !== 'control') {
      this.setDragging(false)
      this.state.set({ rightClickArmed: false })
    }
    if (!now.mode) this.setViewport(IDENTITY_VIEWPORT)
    client?.hideLocalCursor(IS_COARSE_POINTER && !(now.mode === 'control' && now.pointerMode === 'direct'))
  }

  setPointerMode = (mode: PointerMode): void => {
    this.setDragging(false)
    this.state.set({ pointerMode: preferences.pointerMode.save(mode), rightClickArmed: false })
    this.followMode()
  }

  setTrackpadPadMode = (mode: TrackpadPadMode) =>
    this.state.set({ trackpadPadMode: preferences.trackpadPad.save(mode) })

  cycleTrackpadSensitivity = (): void => {
    const { save, next } = preferences.sensitivity
    this.state.set({ trackpadSensitivity: save(next(this.state.now.trackpadSensitivity)) })
  }

  toggleRightClick = () => this.state.set({ rightClickArmed: !this.state.now.rightClickArmed })
  toggleDragLock = () => this.setDragging(!this.state.now.dragging)

  setDragging(dragging: boolean): void {
    const { now, client, controlled } = this.state
    if (dragging === now.dragging || (dragging && !controlled)) return
    this.finishClick?.()
    this.state.set({ dragging })
    client?.sendRemotePointer(now.cursor, dragging ? Mask.left : Mask.none)
  }

  sendMove(forced = false): void {
    if (!forced && performance.now() - this.movedAt < MOVE_EVERY_MS) return
    this.movedAt = performance.now()
    this.send(this.state.now.dragging ? Mask.left : Mask.none)
  }

  cursorClick = (button: 0 | 2): void => {
    const { state } = this
    if (!state.controlled) return
    this.click(button, state.now.cursor)
    const cursorPulse = { ...state.now.cursor, button, seq: ++this.clicks }
    state.set({ cursorPulse })
    setTimeout(() => state.now.cursorPulse === cursorPulse && state.set({ cursorPulse: null }), PULSE_MS)
    navigator.vibrate?.(button ? 12 : 6)
  }

  click(button: 0 | 2, at: Point): void {
    this.finishClick?.()
    this.send(Mask.none, at)
    this.send(button ? Mask.right : Mask.left, at)
    const timer = setTimeout(() => this.finishClick?.(), PRESS_MS)
    this.finishClick = () => {
      clearTimeout(timer)
      this.finishClick = null
      this.send(Mask.none, at)
    }
  }

  /** The content follows the fingers. */
  scroll(dy: number): void {
    this.send(dy > 0 ? Mask.wheelUp : Mask.wheelDown)
    this.send(Mask.none)
  }

  setViewport(touchViewport: TouchViewport): void {
    const hasShrunk = isScaled(this.state.now.touchViewport) && !isScaled(touchViewport)
    this.state.set({ touchViewport })
    if (hasShrunk) this.rescale()
  }

  resetTouchViewport = () => this.setViewport(IDENTITY_VIEWPORT)
  private readonly rescale = () => this.state.client?.rescaleRemoteView()

  toggleZoom = (): void => {
    const { state } = this
    const zoomed = !state.now.zoomed
    state.set({ zoomed, touchViewport: IDENTITY_VIEWPORT })
    state.client?.applyZoomMode(zoomed)
    if (zoomed) return
    scrollTo(0, 0)
    requestAnimationFrame(this.rescale)
    for (const delay of SETTLE_MS) setTimeout(this.rescale, delay)
  }

  private send(mask: number, at = this.state.now.cursor): void {
    this.state.controlled?.sendRemotePointer(at, mask)
  }
}
