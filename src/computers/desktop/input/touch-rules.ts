// The arithmetic of the trackpad and of the pinch zoom.
import type { RemoteMode } from '@/core/api/computers/remote-sessions'
import { clamp } from '@/core/rules/values'
import type { PointerMode, Size, TrackpadPadMode, TrackpadSensitivity } from '../preferences'

export interface Point {
  x: number
  y: number
}

/** The picture is scaled round its box's centre, and moved by `tx` and `ty` pixels. */
export interface TouchViewport {
  scale: number
  tx: number
  ty: number
}

export const IDENTITY_VIEWPORT: TouchViewport = { scale: 1, tx: 0, ty: 0 }
const TOUCH_ZOOM_MIN = 1
const TOUCH_ZOOM_MAX = 3
const TOUCH_ZOOM_SNAP = 1.15
const SENSITIVITY_GAINS: Record<TrackpadSensitivity, number> = { normal: 1, fast: 1.35, slow: 0.7 }

const rounded = (value: number, steps: number) => Math.round(value * steps) / steps

export const isScaled = ({ scale }: TouchViewport) => scale > 1.01
/** Far enough for a finger to pan. */
export const isZoomedIn = ({ scale }: Pick<TouchViewport, 'scale'>) => scale > 1.02

export function clampTouchViewport({ scale: wanted, tx, ty }: TouchViewport, box: Size): TouchViewport {
  const scale = clamp(wanted, TOUCH_ZOOM_MIN, TOUCH_ZOOM_MAX)
  if (!isScaled({ scale, tx, ty })) return IDENTITY_VIEWPORT
  const within = (shift: number, side: number) =>
    rounded(clamp(shift, (side * (1 - scale)) / 2, (side * (scale - 1)) / 2), 10)
  return { scale: rounded(scale, 100), tx: within(tx, box.width), ty: within(ty, box.height) }
}

/** What lay under the fingers' midpoint stays under it. */
export function pinchTouchViewport(start: TouchViewport, from: Point, to: Point, ratio: number, box: Size) {
  const scale = clamp(start.scale * ratio, TOUCH_ZOOM_MIN, TOUCH_ZOOM_MAX)
  const shift = (was: number, is: number, side: number, before: number) =>
    is - side / 2 - (was - side / 2 - before) * (scale / start.scale)
  const [tx, ty] = [shift(from.x, to.x, box.width, start.tx), shift(from.y, to.y, box.height, start.ty)]
  return clampTouchViewport({ scale, tx, ty }, box)
}

export const snapTouchViewport = (viewport: TouchViewport) =>
  viewport.scale <= TOUCH_ZOOM_SNAP ? IDENTITY_VIEWPORT : viewport

/** Pushes the picture so that the cursor stays in sight. */
export function followTrackpadCursor(viewport: TouchViewport, cursor: Point, box: Size): TouchViewport {
  if (!isScaled(viewport) || !box.width || !box.height) return viewport
  const pushed = (shift: number, share: number, side: number, widestMargin: number) => {
    const margin = Math.min(widestMargin, 0.16 * side)
    const shown = side / 2 + shift + (share - 0.5) * side * viewport.scale
    return shift + (clamp(shown, margin, side - margin) - shown)
  }
  const [tx, ty] = [pushed(viewport.tx, cursor.x, box.width, 44), pushed(viewport.ty, cursor.y, box.height, 36)]
  return tx === viewport.tx && ty === viewport.ty ? viewport : clampTouchViewport({ ...viewport, tx, ty }, box)
}

/** A slow finger moves the cursor finely, a fast one far. */
export function moveTrackpadPointer(
  { x, y }: Point,
  moved: Point,
  box: Size,
  scale: number,
  { sensitivity, frame }: { sensitivity: TrackpadSensitivity; frame?: Size },
): Point {
  const [width, height] = [Math.max(240, box.width), Math.max(150, box.height)]
  const speed = Math.hypot(moved.x, moved.y)
  const gain = speed < 2.5 ? 0.52 : clamp(0.95 + (speed - 8) * 0.065, 0.95, 2.35)
  const factor = (gain * SENSITIVITY_GAINS[sensitivity]) / (isZoomedIn({ scale }) ? Math.sqrt(scale) : 1)
  const base = Math.max(240, Math.min(width, height) * 1.35)
  const [across, down] = frame?.width && frame.height ? [base, (base * frame.height) / frame.width] : [width, height]
  return { x: clamp(x + (moved.x * factor) / across, 0, 1), y: clamp(y + (moved.y * factor) / down, 0, 1) }
}

export interface PadFacts {
  coarsePointer: boolean
  mode: RemoteMode | null
  pointerMode: PointerMode
  trackpadPadMode: TrackpadPadMode
  zoomed: boolean
  keyboardOpen: boolean
  immersive: boolean
  viewport: Size
  frame: Size
  singleApp: boolean
}

/** By itself the pad appears where an upright phone has room to spare below the picture. */
export function shouldShowTrackpadPad(facts: PadFacts): boolean {
  const { coarsePointer, mode, pointerMode, trackpadPadMode, zoomed, keyboardOpen, immersive, viewport, frame } = facts
  if (!coarsePointer || mode !== 'control' || pointerMode !== 'trackpad' || zoomed || keyboardOpen || immersive)
    return false
  if (trackpadPadMode !== 'auto') return trackpadPadMode === 'show'
  const [width, height] = [Math.max(1, viewport.width), Math.max(1, viewport.height)]
  if (width >= height || (width >= 540 && width / height >= 0.68) || facts.singleApp) return false
  return height - 124 - ((width - 16) * Math.max(1, frame.height)) / Math.max(1, frame.width) >= 136
}
