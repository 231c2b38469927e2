import { useEffect, useRef, useState } from 'react'
import { takeLostFocusLater } from './focus'

type Place = HTMLElement | null

const earlierPlaces = new WeakMap<Element, Place[]>()

const takesFocus = (place: Place) => place?.isConnected && !place.matches(':disabled')

export function focusedElement(): Place {
  const focused = document.activeElement
  return focused instanceof HTMLElement && focused !== document.body ? focused : null
}

/** Where the focus is, and where it was before the layer that holds it: a menu is gone when its dialog closes. */
function placesOfFocus(): Place[] {
  const focused = focusedElement()
  const layer = focused?.closest('.kv-layer')
  // A row may be gone as well, when its dialog removed it: then the list that held it.
  const holder = focused?.parentElement?.closest<HTMLElement>('[tabindex="-1"]') ?? null
  return [focused, holder, ...((layer && earlierPlaces.get(layer)) ?? [])]
}

/** Gives a focus that was lost to the first of these places that can still take it. */
export function refocus(places: Place[]): void {
  if (!focusedElement()) places.find(takesFocus)?.focus({ preventScroll: true })
}

/** A ref for a region with `tabIndex={-1}`: it takes the focus when the control in it that had it goes or is disabled. */
export function catchLostFocus(region: HTMLElement): () => void {
  let last: Place = null
  const note = () => {
    last = focusedElement()
  }
  const changes = new MutationObserver(() => {
    if (!last || takesFocus(last)) return
    if ((focusedElement() ?? last) === last) region.focus({ preventScroll: true })
    last = null
  })
  region.addEventListener('focusin', note)
  changes.observe(region, { subtree: true, childList: true, attributeFilter: ['disabled'] })
  return () => {
    region.removeEventListener('focusin', note)
    changes.disconnect()
  }
}

/** For a control that comes in the place of the one just pressed: it takes the focus which that one lost. */
export function useLostFocus<Control extends HTMLElement>() {
  const control = useRef<Control>(null)
  useEffect(() => takeLostFocusLater(control.current), [])
  return control
}

/** When the component goes and takes the focus with it, the focus returns to where it was when the component came. */
export function useReturnFocus(enabled = true, layer?: Element): void {
  const [places] = useState(placesOfFocus)
  useEffect(() => {
    if (!enabled) return
    if (layer) earlierPlaces.set(layer, places)
    return () => refocus(places)
  }, [enabled, layer, places])
}
