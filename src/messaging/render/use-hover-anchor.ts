import { type FocusEvent, type PointerEvent, useState } from 'react'

/** Spread `trigger` on an element, and draw its hover card while there is an `anchor`. A finger never hovers. */
export function useHoverAnchor() {
  const [anchor, setAnchor] = useState<Element | null>(null)
  const hide = () => setAnchor(null)
  const trigger = {
    onPointerEnter: ({ pointerType, currentTarget }: PointerEvent) =>
      pointerType !== 'touch' && setAnchor(currentTarget),
    onFocus: ({ currentTarget }: FocusEvent) => currentTarget.matches(':focus-visible') && setAnchor(currentTarget),
    onPointerLeave: hide,
    onBlur: hide,
  }
  return { anchor, trigger, hide }
}
