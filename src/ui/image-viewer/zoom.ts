import { type PointerEvent, useCallback, useRef, useState } from 'react'
import { clamp } from '@/core/rules/values'
import type { Point } from '../layers/placement'

const VIEWER_MIN_ZOOM = 0.1
const VIEWER_MAX_ZOOM = 12
const STEP = 1.25
const WHEEL_STEP = 1.12

interface View extends Point {
  scale: number
}
const AT_REST: View = { scale: 1, x: 0, y: 0 }

/** `fixed` stays where it is. Like the offset, it is measured from the centre of the picture at rest. */
function zoomed(view: View, factor: number, fixed: Point = view): View {
  const scale = clamp(view.scale * factor, VIEWER_MIN_ZOOM, VIEWER_MAX_ZOOM)
  const shrink = 1 - scale / view.scale
  return { scale, x: view.x + (fixed.x - view.x) * shrink, y: view.y + (fixed.y - view.y) * shrink }
}

/** The picture's scale and offset, and the properties by which wheel, pointer and double click change them. */
export function useZoom() {
  const [view, setView] = useState(AT_REST)
  const [dragging, setDragging] = useState(false)
  const grip = useRef<Point>(AT_REST)
  const reset = () => setView(AT_REST)
  const endDrag = () => setDragging(false)

  // React's own wheel listener is passive and couldn't keep the page from scrolling or zooming.
  const ref = useCallback((picture: HTMLElement | null) => {
    function onWheel(event: WheelEvent) {
      event.preventDefault()
      if (event.deltaY === 0) return
      // Not from the picture's own box, which lags behind while it eases.
      const pointer = { x: event.clientX - window.innerWidth / 2, y: event.clientY - window.innerHeight / 2 }
      setView((view) => zoomed(view, event.deltaY < 0 ? WHEEL_STEP : 1 / WHEEL_STEP, pointer))
    }
    picture?.addEventListener('wheel', onWheel, { passive: false })
    return () => picture?.removeEventListener('wheel', onWheel)
  }, [])

  const picture = {
    ref,
    'data-dragging': dragging || undefined,
    style: { transform: `translate(${view.x}px, ${view.y}px) scale(${view.scale})` },
    onDoubleClick: () => (view.scale === 1 ? setView({ ...view, scale: 2 }) : reset()),
    onPointerDown(event: PointerEvent<HTMLElement>) {
      if (event.button !== 0 || !event.isPrimary) return
      event.currentTarget.setPointerCapture(event.pointerId)
      grip.current = { x: event.clientX - view.x, y: event.clientY - view.y }
      setDragging(true)
    },
    onPointerMove({ clientX, clientY, isPrimary }: PointerEvent) {
      if (dragging && isPrimary) setView({ ...view, x: clientX - grip.current.x, y: clientY - grip.current.y })
    },
    onPointerUp: endDrag,
    onPointerCancel: endDrag,
  }

  return {
    scale: view.scale,
    picture,
    reset,
    zoomIn: () => setView((view) => zoomed(view, STEP)),
    zoomOut: () => setView((view) => zoomed(view, 1 / STEP)),
  }
}
