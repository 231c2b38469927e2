import { useEffect, useState } from 'react'

const earlierPlaces = new WeakMap<Element, HTMLElement[]>()

/** Where the focus is, and where it was before the layer that holds it: a menu is gone when its dialog closes. */
function placesOfFocus(): HTMLElement[] {
  const focused = document.activeElement
  if (!(focused instanceof HTMLElement) || focused === document.body) return []
  const layer = focused.closest('.kv-layer')
  return [focused, ...((layer && earlierPlaces.get(layer)) ?? [])]
}

/** When the component goes and takes the focus with it, the focus returns to where it was when the component came. */
export function useReturnFocus(enabled = true, layer?: Element): void {
  const [places] = useState(placesOfFocus)
  useEffect(() => {
    if (!enabled) return
    if (layer) earlierPlaces.set(layer, places)
    return () => {
      if (document.activeElement !== document.body) return
      places.find((place) => place.isConnected)?.focus({ preventScroll: true })
    }
  }, [enabled, layer, places])
}
