import { autoUpdate, flip, offset, type Placement, shift, size, useFloating } from '@floating-ui/react'
import { useLayoutEffect } from 'react'

/** In the window's coordinates. */
export interface Point {
  x: number
  y: number
}
type Anchor = Element | Point

export interface Placing {
  anchor: Anchor
  placement?: Placement
  /** Pixels between the anchor and what floats. */
  gap?: number
  /** Pixels by which it starts before the anchor's edge. */
  lead?: number
  /** Pixels kept free at the window's edges. */
  edge?: number
  /** Whether it changes sides where room is short; otherwise it slides over the anchor. */
  flips?: boolean
}

const offerAnchorWidth = size({
  apply: ({ rects, elements }) => elements.floating.style.setProperty('--anchor-width', `${rects.reference.width}px`),
})

/** Keeps a floating element beside its anchor and inside the window, through every scroll and resize. */
export function usePlacement({
  anchor,
  placement = 'bottom-start',
  gap = 4,
  lead = 0,
  edge = 8,
  flips = true,
}: Placing) {
  const floating = useFloating<Element>({
    open: true,
    placement,
    strategy: 'fixed',
    // The transform belongs to the entrance.
    transform: false,
    whileElementsMounted: autoUpdate,
    middleware: [
      offerAnchorWidth,
      offset({ mainAxis: gap, alignmentAxis: -lead }),
      flips && flip({ padding: edge, crossAxis: false, flipAlignment: false }),
      shift({ padding: edge, crossAxis: true }),
    ],
  })

  const { setPositionReference } = floating.refs
  const [element, x, y] = anchor instanceof Element ? [anchor, 0, 0] : [null, anchor.x, anchor.y]
  useLayoutEffect(() => {
    setPositionReference(element ?? { getBoundingClientRect: () => new DOMRect(x, y) })
  }, [element, x, y, setPositionReference])

  return floating
}
